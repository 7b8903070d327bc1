import { useSettingsActions } from '../../core/api/use-settings-actions';
import { cn } from '../../ui/cn';
import { EmojiPicture } from '../../ui/look/EmojiPicture';
import settings from '../Settings.module.css';
import { EMOJI_STATUS_CHOICES } from './account-fields';
import { AccountEditorHeader } from './AccountEditorHeader';
import styles from './Account.module.css';

/** The emoji that stands beside the user's name. */
export function EmojiStatusPage({ onClose }: { onClose: () => void }) {
  const { settings: saved, updateExtended } = useSettingsActions();
  const current = saved?.extendedSettings?.emojiStatus ?? '';

  const handlePick = (emoji: string) => {
    updateExtended('emojiStatus', emoji);
    onClose();
  };

  return (
    <>
      <AccountEditorHeader title="Эмодзи-статус" onBack={onClose} />
      <div className={cn(settings.card, styles.emojis)}>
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
    </>
  );
}
