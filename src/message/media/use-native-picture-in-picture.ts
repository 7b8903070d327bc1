import { type RefObject, useEffect } from 'react';
import { isAndroidApp } from '../../platform/app-kind';
import { offerVideo } from './picture-in-picture-target';

/** Lets a video be what Android's small picture-in-picture window shows of the app. Calls go before other videos. */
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
