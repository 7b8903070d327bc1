import { useSwitch } from '../../core/stores/switches';
import { useSilentFilms } from '../../ui/hooks/use-silent-films';
import { onlyFile } from '../media/only-file';
import { useShowMediaSizeBadges } from '../media/use-size-badges';
import type { MessageContentProps } from './MessageContent';
import { RoundPlayer } from './RoundPlayer';

/** A message with a single video note. It plays by itself without sound if the user's settings say so. */
export function RoundVideo({ msg, mediaSizeBadges }: MessageContentProps) {
  const isWanted = useSwitch('autoplayMedia');
  const autoplay = useSilentFilms() && isWanted;
  const showSize = useShowMediaSizeBadges(mediaSizeBadges);
  return <RoundPlayer file={onlyFile(msg)} autoplay={autoplay} duration={msg.duration} showSize={showSize} />;
}
