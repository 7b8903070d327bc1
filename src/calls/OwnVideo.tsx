/*
 * Shows the local stream from the call store through `CallVideo`, which stays mounted but hidden
 * while a camera icon replaces the picture.
 */
import { trackFacingMode } from '../platform/browser/camera';
import { cn } from '../ui/cn';
import { TCIcon } from '../ui/look/TCIcon';
import { CallVideo } from './CallVideo';
import { useCallStore } from './call-store';
import { useHasLiveVideo } from './use-has-live-video';
import styles from './OwnVideo.module.css';

/** The user's own video, as the other person sees it. */
export function OwnVideo({ isLarge }: { isLarge: boolean }) {
  const { localStream, cameraEnabled, microphoneEnabled } = useCallStore();
  // The hook stands first because `&&` would skip it while the camera is off, and React needs the
  // same hooks in each render.
  const isShown = useHasLiveVideo(localStream) && cameraEnabled;
  if (!localStream) return null;
  // Without a video track, this passes `undefined`. The class changes just this preview, not the
  // stream.
  const isFront = trackFacingMode(localStream.getVideoTracks()[0], 'user') === 'user';
  return (
    <div className={cn(styles.frame, isLarge && styles.large)}>
      <CallVideo
        stream={localStream}
        label="Ваше видео"
        className={cn(styles.picture, isFront && styles.mirrored)}
        hidden={!isShown}
      />
      {!isShown && <TCIcon name="video-off" size={22} />}
      <span className={styles.caption}>
        {!microphoneEnabled && <TCIcon name="mic-off" size={12} />}
        <span>Вы</span>
      </span>
    </div>
  );
}
