import { useEffect, useRef } from 'react';
import { useNativePictureInPicture } from '../message/media/use-native-picture-in-picture';

interface CallVideoProps {
  stream: MediaStream | null;
  label: string;
  className?: string;
  hidden?: boolean;
  /** Whether Android may show this video in a small window above other apps. */
  pictureInPicture?: boolean;
}

/** The video of one side. The sound is played elsewhere. */
export function CallVideo({ stream, label, className, hidden, pictureInPicture = false }: CallVideoProps) {
  const video = useRef<HTMLVideoElement>(null);
  useNativePictureInPicture(video, pictureInPicture && stream !== null, 2);

  useEffect(() => {
    const element = video.current;
    if (!element || !stream) return;
    const play = () => void element.play().catch(() => {}); // The next event tries again.
    element.srcObject = stream;
    element.addEventListener('loadedmetadata', play);
    stream.addEventListener('addtrack', play);
    play();
    return () => {
      element.removeEventListener('loadedmetadata', play);
      stream.removeEventListener('addtrack', play);
      element.pause();
      element.srcObject = null;
    };
  }, [stream]);

  return <video ref={video} muted autoPlay playsInline aria-label={label} className={className} hidden={hidden} />;
}
