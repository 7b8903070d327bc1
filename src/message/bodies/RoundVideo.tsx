import { useSettingsStore } from '../../core/stores/settings-store';
import { onlyFile } from '../media/only-file';
import { useShowMediaSizeBadges } from '../media/use-size-badges';
import type { MessageContentProps } from './MessageContent';
import { RoundPlayer } from './RoundPlayer';

/** A message that is one video note. Where the user wants that, it plays by itself, without sound. */
export function RoundVideo({ msg, mediaSizeBadges }: MessageContentProps) {
  const autoplay = useSettingsStore(
    ({ settings }) => !settings?.powerSaving && (settings?.extendedSettings?.autoplayMedia ?? false),
  );
  const showSize = useShowMediaSizeBadges(mediaSizeBadges);
  return <RoundPlayer file={onlyFile(msg)} autoplay={autoplay} duration={msg.duration} showSize={showSize} />;
}
