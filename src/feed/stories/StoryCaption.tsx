/*
 * Shows a story's caption, shortened by lines and by characters, with a button that asks the
 * parent to expand or collapse it.
 */
import { truncateText } from '../../core/text/preview-text';
import { emojifyText } from '../../message/text/emoji';
import { cn } from '../../ui/cn';
import type { Story } from './stories-api';
import styles from './StoryViewer.module.css';

const MAX_CHARACTERS = 180;
const MAX_LINES = 3;

interface StoryCaptionProps {
  id: string;
  story: Story;
  isExpanded: boolean;
  onToggle: () => void;
}

/** The text of a story. It is large when the story has no media. Long texts are cut until the user opens them. */
export function StoryCaption({ id, story: { caption, kind }, isExpanded, onToggle }: StoryCaptionProps) {
  if (!caption) return null;
  // Either limit alone makes a text long: four short lines are long, while exactly 180 characters
  // on one line are not. Characters are code points, so an emoji is not counted as two halves.
  const isLong = Array.from(caption).length > MAX_CHARACTERS || caption.split('\n').length > MAX_LINES;
  const shown = isLong && !isExpanded ? shorten(caption) : caption;
  return (
    <div
      id={id}
      className={cn(styles.caption, kind === 'text' && styles.text, isExpanded && styles.expanded)}
      data-expanded-caption={isExpanded || undefined}
    >
      <p>
        {emojifyText(shown, kind === 'text' ? 28 : 18)}
        {isLong && (
          <button type="button" aria-expanded={isExpanded} onClick={onToggle}>
            {isExpanded ? 'Свернуть' : 'Ещё'}
          </button>
        )}
      </p>
    </div>
  );
}

function shorten(caption: string): string {
  const lines = caption.split('\n');
  const cut = truncateText(lines.slice(0, MAX_LINES).join('\n'), MAX_CHARACTERS);
  // When lines were dropped, the cut text may still fit the character limit and show no sign of
  // it. For four lines "a", "b", "c", "d" the mark stands for the lost "d". The check prevents a
  // second ellipsis.
  return lines.length > MAX_LINES && !cut.endsWith('…') ? `${cut}…` : cut;
}
