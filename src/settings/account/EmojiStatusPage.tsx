/*
 * Offers the emoji choices as a grid of toggle buttons and stores the picked one in the extended
 * settings. There is no save button: one press both saves and leaves the page.
 */
import { useSettingsActions } from '../../core/api/use-settings-actions';
import { Card } from '../../ui/controls/Card';
import { Subpage } from '../../ui/layers/Subpage';
import { EmojiPicture } from '../../ui/look/EmojiPicture';
import { EMOJI_STATUS_CHOICES } from './account-fields';
import styles from './Account.module.css';

/** The emoji that stands beside the user's name. */
export function EmojiStatusPage({ onClose }: { onClose: () => void }) {
  const { settings: saved, updateExtended } = useSettingsActions();
  // A missing status counts as the empty choice, so the "✕" button is then the pressed one.
  const current = saved?.extendedSettings?.emojiStatus ?? '';

  // The page closes without waiting for the update, so it can't show a failure itself.
  const handlePick = (emoji: string) => {
    updateExtended('emojiStatus', emoji);
    onClose();
  };

  return (
    <Subpage title="Эмодзи-статус" onBack={onClose}>
      <Card>
        <div className={styles.emojis}>
          {EMOJI_STATUS_CHOICES.map((emoji) => (
            <button
              key={emoji}
              type="button"
              aria-label={emoji || 'Без статуса'}
              aria-pressed={emoji === current}
              className={styles.emoji}
              onClick={() => handlePick(emoji)}
            >
              {emoji ? <EmojiPicture emoji={emoji} size={24} /> : '✕'}
            </button>
          ))}
        </div>
      </Card>
    </Subpage>
  );
}
