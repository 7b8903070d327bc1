import { useState } from 'react';
import { Card } from '../ui/controls/Card';
import { IconBtn } from '../ui/controls/IconBtn';
import { confirmAction } from '../ui/layers/confirm-action';
import { type QuickReplyDraft, tidyReply } from './business-draft';
import { QuickReplyForm } from './QuickReplyForm';
import styles from './Business.module.css';

interface QuickRepliesCardProps {
  replies: readonly QuickReplyDraft[];
  onChange: (replies: QuickReplyDraft[]) => void;
}

const EMPTY: QuickReplyDraft = { shortcut: '', text: '', attachments: [] };

/** Prepared answers that the composer offers after "/". */
export function QuickRepliesCard({ replies, onChange }: QuickRepliesCardProps) {
  const [edited, setEdited] = useState<QuickReplyDraft | null>(null);
  const [addedCount, setAddedCount] = useState(0);

  const handleAdd = (reply: QuickReplyDraft) => {
    onChange([...replies, tidyReply(reply)]);
    setAddedCount(addedCount + 1);
  };
  const handleSave = (changed: QuickReplyDraft) => {
    onChange(replies.map((reply) => (reply === edited ? tidyReply(changed) : reply)));
    setEdited(null);
  };
  const handleDelete = async (reply: QuickReplyDraft) => {
    if (!(await confirmAction('Удалить быстрый ответ?'))) return;
    onChange(replies.filter((other) => other !== reply));
    setEdited(null);
  };

  return (
    <Card>
      {replies.map((reply, index) =>
        reply === edited ? (
          <QuickReplyForm
            key={index}
            reply={reply}
            submitLabel="Сохранить"
            onSubmit={handleSave}
            onCancel={() => setEdited(null)}
          />
        ) : (
          <div key={index} className={styles.reply}>
            <div>
              <code>{reply.shortcut}</code>
              <p>{describeReply(reply)}</p>
            </div>
            <IconBtn icon="edit" title="Редактировать" size={18} onClick={() => setEdited(reply)} />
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
      <QuickReplyForm key={`new-${addedCount}`} reply={EMPTY} submitLabel="Добавить шаблон" onSubmit={handleAdd} />
    </Card>
  );
}

function describeReply({ text, attachments }: QuickReplyDraft): string {
  const media = attachments.length > 0 ? ` · ${attachments.length} медиа` : '';
  return (text || 'Медиа-шаблон') + media;
}
