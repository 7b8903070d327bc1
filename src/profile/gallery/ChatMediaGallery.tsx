/*
 * Shows a heading that folds out a row of tabs and one panel for the chosen kind. The panel is
 * mounted only while the gallery is open, which is what delays the loading. Its key joins the chat
 * and the kind, so a change of either starts a new `GalleryTab` and no link sheet stays open from
 * the one before.
 */
import { useId, useState } from 'react';
import { cn } from '../../ui/cn';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './ChatMediaGallery.module.css';
import { GalleryTab } from './GalleryTab';
import { MEDIA_GALLERY_TABS, type MediaGalleryKind } from './media-gallery-tabs';

/** The media of a chat, by kind. Nothing is loaded before the user opens the gallery. */
export function ChatMediaGallery({ chatId }: { chatId: string }) {
  const [isOpen, setIsOpen] = useState(false);
  // Kept outside the panel, so closing and reopening the gallery returns to the same kind.
  const [current, setCurrent] = useState<MediaGalleryKind>('photo');
  // All tabs point to this one panel, since only its content changes.
  const panelId = useId();
  return (
    <section className={styles.gallery}>
      <button type="button" aria-expanded={isOpen} className={styles.head} onClick={() => setIsOpen(!isOpen)}>
        <TCIcon name="image" />
        <span className={styles.title}>Медиа, файлы и ссылки</span>
        <TCIcon name={isOpen ? 'chev-u' : 'chev-d'} size={17} />
      </button>
      {isOpen && (
        <>
          <div role="tablist" aria-label="Вид медиа" className={styles.kinds}>
            {MEDIA_GALLERY_TABS.map(({ kind, label, icon }) => (
              <button
                key={kind}
                type="button"
                role="tab"
                aria-selected={kind === current}
                aria-controls={panelId}
                className={cn(kind === current && styles.on)}
                onClick={() => setCurrent(kind)}
              >
                <TCIcon name={icon} size={18} />
                {label}
              </button>
            ))}
          </div>
          <div id={panelId} role="tabpanel">
            <GalleryTab key={`${chatId} ${current}`} chatId={chatId} kind={current} />
          </div>
        </>
      )}
    </section>
  );
}
