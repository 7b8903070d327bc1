/*
 * Edits one quick reply in local state and hands it over when the user submits it or when the
 * parent asks for it through the ref. Chosen files are uploaded at once, and their attachments
 * join the reply when the upload ends. Until then percent is a number, which blocks submitting and
 * choosing more files. The parent starts a fresh form by changing its key.
 */
import { type ChangeEvent, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { useUnsavedForm } from '../ui/layers/covers';
import { toastRefusal } from '../ui/layers/refusals';
import type { Attachment } from '../core/records/message';
import { isSameData } from '../core/text/same-data';
import { Btn } from '../ui/controls/Btn';
import { CardForm } from '../ui/controls/Card';
import { Input } from '../ui/controls/Input';
import { RemoveBtn } from '../ui/controls/RemoveBtn';
import { TextArea } from '../ui/controls/TextArea';
import { uploadMedia } from '../upload/upload-media';
import { isWholeReply, type QuickReplyDraft } from './business-draft';
import styles from './Business.module.css';

const MEDIA_TYPES = 'image/*,video/*,audio/*,.pdf,.doc,.docx,.xls,.xlsx,.zip';

export interface QuickReplyFormHandle {
  /** The reply as it would be submitted now. Null while something is missing. Fails while media are being uploaded. */
  wholeReply: () => QuickReplyDraft | null;
}

interface QuickReplyFormProps {
  ref: Ref<QuickReplyFormHandle>;
  /** The initial values of the form. */
  reply: QuickReplyDraft;
  submitLabel: string;
  onSubmit: (reply: QuickReplyDraft) => void;
  /**
   * Without it the form has no cancel button, as for a new reply.
   */
  onCancel?: () => void;
}

export function QuickReplyForm({ ref, reply: first, submitLabel, onSubmit, onCancel }: QuickReplyFormProps) {
  // The prop only gives the initial state. A later change of it does not overwrite what the user
  // has typed.
  const [reply, setReply] = useState(first);
  useUnsavedForm(!isSameData(reply, first));
  const change = (fields: Partial<QuickReplyDraft>) => setReply((known) => ({ ...known, ...fields }));
  // Runs when an upload ends, possibly many renders after it began. It therefore appends to the
  // state of that moment, which keeps a text typed or a medium removed in the meantime.
  const addMedia = (added: Attachment[]) =>
    setReply((known) => ({ ...known, attachments: [...known.attachments, ...added] }));
  const { percent, upload } = useMediaUpload(addMedia);
  const input = useRef<HTMLInputElement>(null);

  const handleFiles = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // Copied into an array before the value is cleared, because clearing also empties the file
    // list of the input.
    const files = [...(target.files ?? [])];
    // Lets the user choose the same files again.
    target.value = '';
    // There may be no files, for instance when the choice was cancelled.
    if (files.length > 0) void upload(files);
  };
  const canSubmit = isWholeReply(reply) && percent === null;
  // Tells two cases apart for the caller: null means that there is no complete reply to take,
  // while the error stops the caller, since the reply would lack the media still on their way.
  const wholeReply = () => {
    if (percent !== null) throw new Error('Дождитесь загрузки медиа');
    return canSubmit ? reply : null;
  };
  useImperativeHandle(ref, () => ({ wholeReply }));
  return (
    <CardForm onSubmit={() => canSubmit && onSubmit(reply)}>
      <Input
        clearable
        placeholder="Ярлык (напр. /price)"
        aria-label="Ярлык"
        autoCapitalize="none"
        value={reply.shortcut}
        onChange={(event) => change({ shortcut: event.target.value })}
      />
      <TextArea
        rows={3}
        className={styles.lines3}
        placeholder="Текст ответа: можно **жирный**, _курсив_, ссылки и переносы"
        aria-label="Текст ответа"
        value={reply.text}
        onChange={(event) => change({ text: event.target.value })}
      />
      {reply.attachments.length > 0 && (
        <ul className={styles.media}>
          {reply.attachments.map((medium, index) => {
            const name = medium.name || medium.kind || 'media';
            // Compares the objects and not the names, so removing one of two files with the same
            // name keeps the other.
            const remove = () => change({ attachments: reply.attachments.filter((other) => other !== medium) });
            return (
              <li key={index}>
                <span>{name}</span>
                <RemoveBtn title="Удалить" aria-label={`Удалить ${name}`} onClick={remove} />
              </li>
            );
          })}
        </ul>
      )}
      <input
        ref={input}
        type="file"
        multiple
        hidden
        accept={MEDIA_TYPES}
        aria-label="Добавить медиа"
        onChange={handleFiles}
      />
      <div className={styles.buttons}>
        <Btn
          size="sm"
          variant="secondary"
          icon="attach"
          disabled={percent !== null}
          onClick={() => input.current?.click()}
        >
          {percent === null ? 'Добавить медиа' : `Загрузка ${percent}%`}
        </Btn>
        {onCancel && (
          <Btn size="sm" variant="secondary" onClick={onCancel}>
            Отмена
          </Btn>
        )}
        <Btn size="sm" variant="soft" type="submit" disabled={!canSubmit}>
          {submitLabel}
        </Btn>
      </div>
    </CardForm>
  );
}

/** Uploads files as soon as they are chosen. Closing the form cancels the upload. */
function useMediaUpload(onUploaded: (attachments: Attachment[]) => void) {
  // Null means that no upload is running. Zero is already a running one, so this must be compared
  // with null and not tested for truth.
  const [percent, setPercent] = useState<number | null>(null);
  const running = useRef<AbortController | null>(null);
  // The cleanup reads the ref when the form is closed, so it cancels the upload started last. The
  // empty list keeps it from running after each progress update, which would stop the upload.
  useEffect(() => () => running.current?.abort(), []);

  const upload = async (files: File[]) => {
    // Each upload has its own controller, and the catch block below asks exactly this one whether
    // it was cancelled.
    const run = new AbortController();
    running.current = run;
    setPercent(0);
    try {
      onUploaded(await uploadMedia(files, setPercent, { signal: run.signal }));
    } catch (error) {
      // Closing the form aborts the upload on purpose, so that is not reported as a failure.
      if (!run.signal.aborted) toastRefusal('Не удалось загрузить медиа', error);
    }
    // Reached after success and failure alike, since errors end in the catch block. It comes after
    // onUploaded, so submitting is not possible again before the attachments are in the reply.
    setPercent(null);
  };
  return { percent, upload };
}
