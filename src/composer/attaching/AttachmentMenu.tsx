/*
 * Shows a bottom sheet where files are gathered and chosen before they go to the composer. Files
 * from the picker enter the gallery through `gallery.add`, presses on tiles change its selection,
 * and the button at the bottom passes that selection to `attach`. The tabs run entries that come
 * from outside, and one of them may ask for the source sheet, which then lies over the content
 * within the same dialog. Closing means setting the composer's mode back to text, so the sheet has
 * no open state of its own.
 */
import { useRef, useState } from 'react';
import { cn } from '../../ui/cn';
import { Btn } from '../../ui/controls/Btn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { useCover, useUnsavedForm } from '../../ui/layers/covers';
import { Layer } from '../../ui/layers/Layer';
import { useFocusInside } from '../../ui/layers/use-focus-inside';
import { useModalDismiss } from '../../ui/layers/use-modal-dismiss';
import { useOutsidePress } from '../../ui/layers/use-outside-press';
import { IconTile } from '../../ui/look/IconTile';
import { TCIcon } from '../../ui/look/TCIcon';
import { type AttachmentEntry, type ComposerTools, offeredAttachments } from '../attachments';
import { AttachmentGallery } from './AttachmentGallery';
import { capturePhoto } from './capture-photo';
import { SheetHandle } from './SheetHandle';
import { SourceSheet } from './SourceSheet';
import { useFileSources } from './use-file-sources';
import { useGallery } from './use-gallery';
import { useGalleryPicker } from './use-gallery-picker';
import styles from './AttachmentMenu.module.css';

interface AttachmentMenuProps extends ComposerTools {
  /** Whether a screen that was opened from the menu lies over it. */
  isSuspended: boolean;
}

/** The attachment menu: pictures to choose from, and tabs for everything else that can be sent. */
export function AttachmentMenu({ isSuspended, ...tools }: AttachmentMenuProps) {
  const { setMode, setError, error: refusal, attach } = tools;
  // A downward move on the handle steps back through the heights: an expanded sheet shrinks first,
  // and only a sheet that is already low closes.
  const [isExpanded, setIsExpanded] = useState(false);
  // While this is true, the frame under the source sheet is inert, so focus and presses can't
  // reach the gallery or the tabs.
  const [isChoosingSource, setIsChoosingSource] = useState(false);
  const gallery = useGallery();
  // Picked files join the gallery and aren't attached yet. The picker's hidden input has to be
  // rendered below, as do the inputs of `sources`.
  const picker = useGalleryPicker(gallery.add);
  const sources = useFileSources(tools);

  const sheet = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const close = () => setMode('text');
  // Takes away one layer at a time: with the source sheet open, an outside press closes just that
  // sheet, and the next one closes the menu. The close button in the header calls `close`
  // directly.
  const dismiss = () => (isChoosingSource ? setIsChoosingSource(false) : close());
  const outside = useOutsidePress(dismiss);
  useModalDismiss(content, dismiss);
  // Gets `close` and not `dismiss`, so whatever calls it ends the whole menu, even with the source
  // sheet open.
  useCover(sheet, close);
  // Chosen files count as unsaved input, because the selection is kept here and reaches the
  // composer only through `attach`.
  useUnsavedForm(gallery.selected.length > 0);
  useFocusInside(sheet);

  const toggleHeight = () => setIsExpanded(!isExpanded);
  // Clears both sources of errors before the entry runs. The order matters: an entry that fails at
  // once can set a new message, which clearing afterwards would wipe out.
  const selectAttachmentTab = (entry: AttachmentEntry) => {
    picker.clearError();
    setError('');
    entry.run(tools, { openSources: () => setIsChoosingSource(true) });
  };
  // One line shows either message. The picker's own comes first, and the composer's refusal
  // appears only when the picker has none.
  const error = picker.error || refusal;

  return (
    <Layer>
      <div className={styles.ground} role="presentation" inert={isSuspended} {...outside}>
        <section
          ref={sheet}
          role="dialog"
          aria-modal="true"
          aria-label="Фото и видео"
          tabIndex={-1}
          className={cn(styles.sheet, isExpanded && styles.expanded)}
        >
          <div className={styles.frame} inert={isChoosingSource}>
            <SheetHandle
              isExpanded={isExpanded}
              onToggle={toggleHeight}
              onUp={() => setIsExpanded(true)}
              onDown={() => (isExpanded ? setIsExpanded(false) : close())}
            />
            <div ref={content} className={styles.frame}>
              <header className={styles.head}>
                <IconBtn icon="close" title="Закрыть" onClick={close} />
                <button type="button" className={styles.title} aria-expanded={isExpanded} onClick={toggleHeight}>
                  Фото и видео
                  <TCIcon name={isExpanded ? 'chev-d' : 'chev-u'} size={16} />
                </button>
                <IconBtn icon="image-plus" title="Открыть галерею" onClick={() => void picker.openGalleryPicker()} />
              </header>
              <div className={cn(styles.body, gallery.selected.length > 0 && styles.hasButton)}>
                {error && (
                  <p role="alert" className={styles.error}>
                    <TCIcon name="warn" size={18} />
                    {error}
                  </p>
                )}
                <AttachmentGallery
                  items={gallery.items}
                  selectedIds={gallery.selectedIds}
                  isSuspended={isSuspended}
                  onToggle={gallery.toggle}
                  onCamera={() => void capturePhoto(tools)}
                  onPick={() => void picker.openGalleryPicker()}
                />
              </div>
              {gallery.selected.length > 0 && (
                <Btn className={styles.add} onClick={() => attach(gallery.selected)}>
                  {`Добавить выбранное · ${gallery.selected.length}`}
                </Btn>
              )}
              <nav className={styles.tabs} aria-label="Тип вложения">
                {offeredAttachments(tools).map((entry, index) => (
                  <button
                    key={entry.label}
                    type="button"
                    aria-current={index === 0 ? 'page' : undefined}
                    onClick={() => selectAttachmentTab(entry)}
                  >
                    <IconTile icon={entry.icon} tone={entry.tone} />
                    {entry.label}
                  </button>
                ))}
              </nav>
            </div>
          </div>
          {picker.input}
          {sources.inputs}
          {isChoosingSource && <SourceSheet onPick={sources.pick} onClose={() => setIsChoosingSource(false)} />}
        </section>
      </div>
    </Layer>
  );
}
