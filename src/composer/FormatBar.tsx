/*
 * Draws the toolbar for the composer's text, but leaves the text itself alone: a press only calls
 * back to the owner with a command, a markup token or the request for a link. What appears is
 * worked out again on each render from three fixed tables, the labels hidden for the composer menu
 * and whether text is selected. Clipboard commands come first, then the link and the markup
 * buttons, with a divider only if both groups have something to show.
 */
import { COMPOSER_MENU } from '../core/menu-labels';
import { cn } from '../ui/cn';
import { type IconName, TCIcon } from '../ui/look/TCIcon';
import { useHiddenMenuLabels } from '../ui/menu/use-hidden-menu-labels';
import type { FormatBarCommand } from './use-format-bar';
import styles from './FormatBar.module.css';

interface FormatBarProps {
  /**
   * Decides about copy and cut only. The link and the markup buttons stay without a selection.
   */
  hasSelection: boolean;
  onCommand: (command: FormatBarCommand) => void;
  onLink: () => void;
  onTag: (token: string) => void;
}

/** Buttons for the clipboard, links and markup in the composer's text. */
export function FormatBar({ hasSelection, onCommand, onLink, onTag }: FormatBarProps) {
  const hiddenLabels = useHiddenMenuLabels('composer');
  // Entries are matched by their exact label, so the tables must use the same COMPOSER_MENU texts
  // as the hidden list.
  const isShown = ({ label }: { label: string }) => !hiddenLabels.includes(label);
  // With nothing hidden and no selection, two of the four commands remain: paste and select all.
  const commands = COMMANDS.filter((item) => isShown(item) && (hasSelection || !item.needsSelection));
  // Gives the link and the tags one shape, so that one filter and one loop serve both. The link
  // stays first.
  const marks = [{ ...LINK, onClick: onLink }, ...TAGS.map((tag) => ({ ...tag, onClick: () => onTag(tag.token) }))];
  const shownMarks = marks.filter(isShown);

  return (
    <div
      role="toolbar"
      tabIndex={-1}
      aria-label="Редактирование и форматирование текста"
      className={styles.formatBar}
      // The text keeps its focus and selection.
      onMouseDown={(event) => event.preventDefault()}
    >
      {commands.map(({ command, label }) => (
        <button key={command} type="button" className={styles.button} onClick={() => onCommand(command)}>
          {label}
        </button>
      ))}
      {commands.length > 0 && shownMarks.length > 0 && <hr className={styles.divider} />}
      {shownMarks.map(({ label, icon, onClick }) => (
        <button key={label} type="button" title={label} className={cn(styles.button, styles.mark)} onClick={onClick}>
          <TCIcon name={icon} size={18} />
          <span className={styles.label}>{label === COMPOSER_MENU.addLink ? 'Ссылка' : label}</span>
        </button>
      ))}
    </div>
  );
}

const COMMANDS: { command: FormatBarCommand; label: string; needsSelection?: boolean }[] = [
  { command: 'copy', label: COMPOSER_MENU.copy, needsSelection: true },
  { command: 'cut', label: COMPOSER_MENU.cut, needsSelection: true },
  { command: 'paste', label: COMPOSER_MENU.paste },
  { command: 'selectAll', label: COMPOSER_MENU.selectAll },
];

const LINK: { label: string; icon: IconName } = { label: COMPOSER_MENU.addLink, icon: 'link' };

/**
 * The order here is the order of the buttons. The labels also serve as React keys, so they must
 * differ from each other and from the link's. ComposerEditor sends four of these tokens from its
 * keyboard shortcuts; '~~' and '||' have none there.
 */
const TAGS: { token: string; label: string; icon: IconName }[] = [
  { token: '**', label: COMPOSER_MENU.bold, icon: 'bold' },
  { token: '_', label: COMPOSER_MENU.italic, icon: 'italic' },
  { token: '__', label: COMPOSER_MENU.underline, icon: 'underline' },
  { token: '~~', label: COMPOSER_MENU.strike, icon: 'strikethrough' },
  { token: '```', label: COMPOSER_MENU.code, icon: 'code-block' },
  { token: '||', label: COMPOSER_MENU.spoiler, icon: 'eye-off' },
];
