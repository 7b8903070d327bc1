/*
 * Edits the shared story draft in a modal and starts its publication. Text, files, audience, error
 * and the publishing flag are all read from that draft, and each input writes its change straight
 * back with patchStoryDraft, so this component keeps no copy of its own. While the draft is being
 * published, the fields and both footer buttons are disabled. Local state is used just for the
 * preview addresses of the chosen files.
 */
import { type ChangeEvent, type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { RemoveBtn } from '../../ui/controls/RemoveBtn';
import { TextArea } from '../../ui/controls/TextArea';
import { Modal } from '../../ui/layers/Modal';
import { scrollSideways } from '../../ui/scroll-sideways';
import { LocalMedia } from '../../composer/attaching/LocalMedia';
import { publishDraft } from './publish-story';
import { patchStoryDraft, useStoryDraft } from './story-draft';
import styles from './StoryComposer.module.css';

/**
 * Counted in code points, both in the hint and in the cut. An emoji such as 😀 counts as one, where
 * the string's length would say two, and the cut cannot leave half of it behind.
 */
const MAX_CAPTION = 1500;
/**
 * The note under the file button repeats this number as fixed text, so the two must change
 * together.
 */
const MAX_FILES = 10;

/**
 * pickOtherByArrow relies on there being exactly two entries. With a third, the arrows would jump
 * to the first unchecked button instead of moving along the group.
 */
const AUDIENCES = [
  { value: 'friends', label: 'Друзья', note: 'Только подтверждённые друзья' },
  { value: 'public', label: 'Все пользователи', note: 'Только люди с начатым личным чатом' },
] as const;

/** An error about the old files is cleared. */
const changeFiles = (files: readonly File[]) => patchStoryDraft({ files, error: '' });

/** Creates a story from text, or from up to ten photos and videos. */
export function StoryComposer({ onClose }: { onClose: () => void }) {
  const { caption, files, audience, isPublishing, error } = useStoryDraft();
  const input = useRef<HTMLInputElement>(null);
  // Spaces and line breaks alone do not count as text, but a single file is enough without a
  // caption.
  const isEmpty = caption.trim() === '' && files.length === 0;

  const addFiles = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // New files go after the old ones and the surplus is dropped: with 8 files in the draft and 5
    // more chosen, the first 2 of the new ones are kept. The spread copies the files before the
    // input is cleared, since clearing it also empties its file list.
    changeFiles([...files, ...(target.files ?? [])].slice(0, MAX_FILES));
    // Otherwise choosing the same file again would not fire an event.
    target.value = '';
  };

  return (
    <Modal title="Новая история" className={styles.dialog} onClose={onClose}>
      {/* What is changed now would not be published. */}
      <fieldset disabled={isPublishing} className={styles.fields}>
        <TextArea
          label="Подпись"
          rows={4}
          placeholder="Расскажите, что происходит"
          hint={`${Array.from(caption).length} / ${MAX_CAPTION}`}
          value={caption}
          onChange={({ target }) =>
            patchStoryDraft({ caption: Array.from(target.value).slice(0, MAX_CAPTION).join('') })
          }
        />
        {files.length > 0 && (
          <div className={styles.files} onWheel={scrollSideways}>
            {files.map((file, index) => (
              <StoryPreview
                key={`${index}-${file.name}-${file.lastModified}`}
                file={file}
                number={index + 1}
                onRemove={() => changeFiles(files.filter((one) => one !== file))}
              />
            ))}
          </div>
        )}
        <Btn variant="soft" icon="image" className={styles.pick} onClick={() => input.current?.click()}>
          {files.length > 0 ? 'Добавить ещё медиа' : 'Добавить фото или видео'}
        </Btn>
        <input
          ref={input}
          type="file"
          accept="image/*,video/*"
          multiple
          hidden
          aria-label="Файлы"
          onChange={addFiles}
        />
        <p className={styles.note}>До 10 файлов за одну публикацию</p>

        <div role="radiogroup" aria-label="Кто увидит историю" className={styles.audience}>
          {AUDIENCES.map(({ value, label, note }) => (
            <Btn
              key={value}
              role="radio"
              aria-checked={audience === value}
              tabIndex={audience === value ? 0 : -1}
              variant={audience === value ? 'soft' : 'secondary'}
              onClick={() => patchStoryDraft({ audience: value })}
              onKeyDown={pickOtherByArrow}
            >
              <span>
                {label}
                <small>{note}</small>
              </span>
            </Btn>
          ))}
        </div>
      </fieldset>

      {error && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
      <p className={styles.note}>История исчезнет автоматически через 24 часа.</p>
      <footer className={styles.footer}>
        <Btn variant="secondary" disabled={isPublishing} onClick={onClose}>
          Отмена
        </Btn>
        <Btn disabled={isPublishing || isEmpty} onClick={() => void publishDraft()}>
          {publishLabel(isPublishing, files.length)}
        </Btn>
      </footer>
    </Modal>
  );
}

/**
 * The keyboard stops once at a group of radio buttons, and the arrow keys choose. There are only two buttons, so every
 * arrow chooses the other one.
 */
function pickOtherByArrow(event: KeyboardEvent<HTMLElement>): void {
  if (!event.key.startsWith('Arrow')) return;
  // An arrow key would otherwise also scroll the dialog.
  event.preventDefault();
  // aria-checked still shows the choice before this key press, so the query finds the option that
  // is not chosen. The buttons must share one parent element for this to work.
  const other = event.currentTarget.parentElement?.querySelector<HTMLElement>('[aria-checked="false"]');
  other?.focus();
  // The click runs the button's own onClick, so keyboard and pointer change the audience in the
  // same way. The focus has to move too, because the button left behind gets tabIndex -1.
  other?.click();
}

/**
 * The number appears from two files on: 3 files give "Опубликовать 3", while one file or text
 * alone gives the plain word.
 */
function publishLabel(isPublishing: boolean, count: number): string {
  if (isPublishing) return 'Публикуем...';
  return count > 1 ? `Опубликовать ${count}` : 'Опубликовать';
}

interface StoryPreviewProps {
  file: File;
  number: number;
  onRemove: () => void;
}

/**
 * A file whose type the browser does not know has an empty type, and is therefore shown as a
 * photo.
 */
function StoryPreview({ file, number, onRemove }: StoryPreviewProps) {
  const url = useObjectUrl(file);
  return (
    <div className={styles.file}>
      <LocalMedia url={url} kind={file.type.startsWith('video/') ? 'video' : 'photo'} />
      <span className={styles.number}>{number}</span>
      <RemoveBtn aria-label={`Убрать ${file.name}`} className={styles.remove} onClick={onRemove} />
    </div>
  );
}

/** A temporary address for a local file. It is released when the file is no longer shown. */
function useObjectUrl(file: File): string {
  const [url, setUrl] = useState('');
  // The effect runs after rendering, so the address arrives with a second render. The cleanup runs
  // when the file changes or the preview goes away. Without it the browser would hold on to each
  // address until the page is closed.
  useEffect(() => {
    const made = URL.createObjectURL(file);
    // oxlint-disable-next-line react/set-state-in-effect -- an address has to be given back, so an effect makes it
    setUrl(made);
    return () => URL.revokeObjectURL(made);
  }, [file]);
  return url;
}
