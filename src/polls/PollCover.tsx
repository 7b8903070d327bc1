/*
 * Lets the user choose, replace or remove the cover of a poll and uploads a choice at once. The
 * component keeps no picture itself: the address comes in as `url` and goes out through
 * `onChange`. A press opens the phone's picker in the native app and the hidden file input
 * elsewhere; both ways end in `take`, which leaves the upload to the parent's `run`.
 */
import { type ChangeEvent, useRef } from 'react';
import { usableMediaSrc } from '../core/cache/media-addresses';
import { isNativeApp } from '../platform/app-kind';
import { IconBtn } from '../ui/controls/IconBtn';
import { TCIcon } from '../ui/look/TCIcon';
import { pickNativeAttachments } from '../upload/pick-attachments';
import { uploadMedia, uploadNativePickedMedia } from '../upload/upload-media';
import styles from './PollModal.module.css';

interface PollCoverProps {
  /** The address of the uploaded picture. */
  url: string | null;
  isBusy: boolean;
  onChange: (url: string | null) => void;
  /** Runs a long task. If it fails, the text in `failure` is shown. */
  run: (task: () => Promise<void>, failure: string) => Promise<void>;
}

/** The picture above a poll. It is uploaded as soon as the user has chosen it. */
export function PollCover({ url, isBusy, onChange, run }: PollCoverProps) {
  const input = useRef<HTMLInputElement>(null);

  // A null result, from a cancelled pick, leaves the present cover as it is. An error is not
  // caught here, so that `run` learns of it.
  const take = (upload: () => Promise<string | null>) =>
    void run(async () => {
      const uploaded = await upload();
      if (uploaded) onChange(uploaded);
    }, 'Не удалось загрузить обложку. Попробуйте ещё раз.');

  const handleFile = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // The file must be taken out first, because emptying the value also empties the input's list.
    const file = target.files?.[0];
    // Lets the user choose the same picture again.
    target.value = '';
    if (file) take(() => uploadFile(file));
  };

  return (
    <>
      {url && (
        <div className={styles.cover}>
          <img src={usableMediaSrc(url)} alt="Обложка опроса" />
          <IconBtn icon="close" size={14} title="Удалить обложку" disabled={isBusy} onClick={() => onChange(null)} />
        </div>
      )}
      <button
        type="button"
        className={styles.add}
        disabled={isBusy}
        onClick={() => (isNativeApp() ? take(pickOnPhone) : input.current?.click())}
      >
        <TCIcon name="image" size={18} />
        <span>{url ? 'Заменить обложку' : 'Добавить обложку'}</span>
      </button>
      <input ref={input} type="file" accept="image/*" hidden onChange={handleFile} />
    </>
  );
}

async function uploadFile(file: File): Promise<string> {
  const [picture] = await uploadMedia([file]);
  return addressOf(picture);
}

/** Null when the user cancels. */
async function pickOnPhone(): Promise<string | null> {
  const [picked] = await pickNativeAttachments(['image']);
  if (!picked) return null;
  const { file, path, name, mime, size } = picked;
  if (file) return uploadFile(file);
  // A pick with neither a file nor a path has to fail here: returning null would look like a
  // cancel, and the user would see no error.
  if (!path) throw new Error('The phone gave no file');
  const uploaded = await uploadNativePickedMedia({ path, name, mime, size, kind: 'photo' });
  return addressOf(uploaded?.[0]);
}

/**
 * Turns an upload without an address into a failure. Otherwise `take` would skip the missing value
 * in silence.
 */
function addressOf(picture: { url?: string } | undefined): string {
  if (!picture?.url) throw new Error('The service gave no address');
  return picture.url;
}
