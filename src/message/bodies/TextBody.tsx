import { useSwitch } from '../../core/stores/switches';
import { cn } from '../../ui/cn';
import { isFewEmoji } from '../text/emoji';
import { MessageText } from '../text/MessageText';
import type { MessageContentProps } from './MessageContent';
import styles from './MessageContent.module.css';

/** The text of a message. A text of only a few emoji is shown large. */
export function TextBody({ msg: { text } }: MessageContentProps) {
  const isLarge = useSwitch('largeEmoji') && isFewEmoji(text);
  return (
    <div key={text} className={cn(styles.text, isLarge && styles.large)} data-selectable-text>
      <MessageText raw={text} emojiSize={isLarge ? 64 : 18} />
    </div>
  );
}
