/*
 * Lists the quick replies, turns at most one of them into a form, and keeps a second form below
 * the list for a new reply. Typed values live in these forms until they are submitted, another
 * reply is opened for editing, or the parent calls takeTyped before a save. Changes go to the
 * parent as functions from the current list to the next one, so they also work on a list that is
 * newer than the last render.
 */
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { Card } from '../ui/controls/Card';
import { IconBtn } from '../ui/controls/IconBtn';
import { confirmAbout } from '../ui/layers/confirm-action';
import { toastRefusal } from '../ui/layers/refusals';
import { keyOfReply, type QuickReplyDraft, tidyReply } from './business-draft';
import { QuickReplyForm, type QuickReplyFormHandle } from './QuickReplyForm';
import styles from './Business.module.css';

export interface QuickRepliesHandle {
  /**
   * Takes the typed replies into the list, as their own buttons do. Fails while media are being uploaded, because their
   * reply would be missing.
   */
  takeTyped: () => void;
}

interface QuickRepliesCardProps {
  ref: Ref<QuickRepliesHandle>;
  replies: readonly QuickReplyDraft[];
  onChange: (change: (replies: readonly QuickReplyDraft[]) => QuickReplyDraft[]) => void;
}

/** The index of a reply. If another device has deleted it, its place is after the last one. */
function placeOf(replies: readonly QuickReplyDraft[], reply: QuickReplyDraft): number {
  // Compares keys and not objects, because a save can replace the objects in the list while a
  // reply is being edited.
  const index = replies.findIndex((other) => keyOfReply(other) === keyOfReply(reply));
  return index < 0 ? replies.length : index;
}

const EMPTY: QuickReplyDraft = { shortcut: '', text: '', attachments: [] };

/** Prepared answers that the composer offers after "/". */
export function QuickRepliesCard({ ref, replies, onChange }: QuickRepliesCardProps) {
  // Holds the reply and not its index, since the list can change while the form is open.
  const [edited, setEdited] = useState<QuickReplyDraft | null>(null);
  const [addedCount, setAddedCount] = useState(0);
  const editForm = useRef<QuickReplyFormHandle>(null);
  const newForm = useRef<QuickReplyFormHandle>(null);

  const editedIndex = edited ? placeOf(replies, edited) : -1;
  // A reply that was deleted elsewhere during editing stays visible as an extra last row, so the
  // typed text is not lost. With three replies left, editedIndex is 3 and there are four rows.
  const rows = edited && editedIndex === replies.length ? [...replies, edited] : replies;

  const take = (changed: QuickReplyDraft | null | undefined, added: QuickReplyDraft | null | undefined) => {
    // A form gives null while its reply is incomplete, and undefined stands for a form that is not
    // open. Neither changes the list.
    if (!changed && !added) return;
    onChange((known) => {
      const next = [...known];
      // Must run before the push. If the edited reply is missing from a list of three, editedIndex
      // is 3 and splice appends it; after a push, index 3 would hold the new reply, which would be
      // overwritten.
      if (changed) next.splice(editedIndex, 1, tidyReply(changed));
      if (added) next.push(tidyReply(added));
      return next;
    });
    if (changed) setEdited(null);
    // Only the form whose reply was taken is closed or emptied. The other one keeps what was
    // typed.
    if (added) setAddedCount(addedCount + 1);
  };
  useImperativeHandle(ref, () => ({
    // Both forms are asked before take changes anything, so an upload in either of them leaves the
    // list as it was.
    takeTyped: () => take(editForm.current?.wholeReply(), newForm.current?.wholeReply()),
  }));
  const handleEdit = (reply: QuickReplyDraft) => {
    try {
      // Whoever changes several replies saves them all in the end.
      take(editForm.current?.wholeReply(), null);
      // Has to follow take, which sets the edited reply to null; the later call wins. When take is
      // not reached because of a running upload, this line is skipped too and the open form stays.
      setEdited(reply);
    } catch (error) {
      toastRefusal('Быстрый ответ ещё не готов', error);
    }
  };
  const handleDelete = async (reply: QuickReplyDraft) => {
    if (!(await confirmAbout(reply.shortcut, 'Удалить быстрый ответ?'))) return;
    // The place is looked up in the list as it is after the question was answered. If the reply is
    // gone by then, placeOf returns the length, no index matches and nothing is removed. Comparing
    // indexes also removes just one of two replies with equal keys.
    onChange((known) => known.filter((_other, index) => index !== placeOf(known, reply)));
  };

  return (
    <Card>
      {rows.map((reply, index) =>
        index === editedIndex ? (
          <QuickReplyForm
            key={keyOfReply(reply)}
            ref={editForm}
            reply={reply}
            submitLabel="Сохранить"
            onSubmit={(changed) => take(changed, null)}
            onCancel={() => setEdited(null)}
          />
        ) : (
          <div key={index} className={styles.reply}>
            <div>
              <code>{reply.shortcut}</code>
              <p>{describeReply(reply)}</p>
            </div>
            <IconBtn icon="edit" title="Редактировать" size={18} onClick={() => handleEdit(reply)} />
            <IconBtn
              icon="trash"
              title="Удалить"
              size={18}
              className={styles.danger}
              onClick={() => void handleDelete(reply)}
            />
          </div>
        ),
      )}
      {/* The key changes after each new reply, so that the form is empty again. */}
      <QuickReplyForm
        key={`new-${addedCount}`}
        ref={newForm}
        reply={EMPTY}
        submitLabel="Добавить шаблон"
        onSubmit={(added) => take(null, added)}
      />
    </Card>
  );
}

/**
 * Two attachments without a text give "Медиа-шаблон · 2 медиа"; a text without attachments is
 * shown alone.
 */
function describeReply({ text, attachments }: QuickReplyDraft): string {
  const media = attachments.length > 0 ? ` · ${attachments.length} медиа` : '';
  return (text || 'Медиа-шаблон') + media;
}
