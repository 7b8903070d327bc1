import { type RefObject, useEffect } from 'react';
import { isAndroidApp } from '../../platform/app-kind';
import { offerVideo } from './picture-in-picture-target';

/** Offers a video for Android's small picture-in-picture window. Calls are preferred to other videos. */
export function useNativePictureInPicture(
  video: RefObject<HTMLVideoElement | null>,
  enabled = true,
  priority = 1,
): void {
  useEffect(() => {
    const element = video.current;
    return enabled && element && isAndroidApp() ? offerVideo(element, priority) : undefined;
  }, [video, enabled, priority]);
}
