/*
 * Lets the user act on a past notification by pressing one of its buttons or sending a text
 * answer. Both ways go through run, which notes the name of the running action, passes it to
 * handleInteractiveNotificationAction and shows a toast on failure. The noted name disables the
 * matching control and turns its label into dots. The reply form uses the returned result to
 * decide whether its text may be cleared.
 */
import { type FormEvent, useState } from 'react';
import { usableMediaSrc } from '../../core/cache/media-addresses';
import { Btn } from '../../ui/controls/Btn';
import { Input } from '../../ui/controls/Input';
import { useUnsavedForm } from '../../ui/layers/covers';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import type { NotificationHistoryEntry } from '../notif-history';
import type { InteractiveNotification } from '../push-content/interactive-block';
import {
  ACTION_FAILED,
  handleInteractiveNotificationAction,
  type NotificationAction,
} from '../received/interactive-notifications';
import styles from './NotificationHistory.module.css';

/**
 * Names the reply among the running actions and is also its action id. It cannot equal the name of
 * a button, because those are index numbers.
 */
const REPLY = 'input';

interface InteractiveNotificationActionsProps {
  entry: NotificationHistoryEntry;
  block: InteractiveNotification;
}

/** The picture, the buttons and the answer field of a notification. */
export function InteractiveNotificationActions({ entry, block }: InteractiveNotificationActionsProps) {
  const { image, buttons, input } = block;
  const [running, setRunning] = useState<string | null>(null);
  const [text, setText] = useState('');
  const reply = text.trim();
  // The text counts as unsaved only until it is being sent. If sending fails, running is reset and
  // the text counts as unsaved again.
  useUnsavedForm(reply !== '' && running !== REPLY);

  /** Runs an action. Returns whether the action succeeded. */
  const run = async (name: string, action: NotificationAction, replyText?: string): Promise<boolean> => {
    setRunning(name);
    try {
      // The await is needed inside the try block. Without it a rejected action would skip the
      // toast, and run would return true.
      await handleInteractiveNotificationAction(block, action, replyText);
      return true;
    } catch {
      const title = block.title || entry.chatName || 'Таво.Чат';
      showInAppToast({ title, body: ACTION_FAILED, chatId: entry.chatId, tone: 'error' });
      return false;
    } finally {
      setRunning(null);
    }
  };
  // Without preventDefault the browser would submit the form itself and load the page anew.
  const handleReply = async (event: FormEvent) => {
    event.preventDefault();
    if (!reply || running === REPLY) return;
    // The trimmed text is sent, and the field stays editable meanwhile. The update below therefore
    // compares the current text with the sent one: if "да" was sent and the field now reads "да,
    // завтра", the new text stays.
    const isSent = await run(REPLY, { id: REPLY, action: input?.submitAction || 'send_reply' }, reply);
    // An answer that failed stays in the field, so that the user can send it again.
    if (isSent) setText((current) => (current.trim() === reply ? '' : current));
  };

  return (
    <div className={styles.interactive}>
      {image && <img src={usableMediaSrc(image.url)} alt={image.alt ?? ''} loading="lazy" />}
      {buttons.length > 0 && (
        <div className={styles.buttons}>
          {buttons.map((button, index) => {
            // The index serves as the name because a button may lack both a title and an id. As a
            // string it fits the same state as REPLY.
            const name = `${index}`;
            return (
              <Btn
                key={name}
                size="sm"
                variant={button.destructive ? 'danger' : 'soft'}
                disabled={running === name}
                onClick={() => void run(name, button)}
              >
                {running === name ? '...' : button.title || button.id || 'Открыть'}
              </Btn>
            );
          })}
        </div>
      )}
      {input && (
        <form className={styles.reply} onSubmit={(event) => void handleReply(event)}>
          <Input
            aria-label={input.placeholder || 'Ответ'}
            placeholder={input.placeholder}
            value={text}
            onChange={(event) => setText(event.target.value)}
          />
          <Btn type="submit" size="sm" disabled={!reply || running === REPLY}>
            {running === REPLY ? '...' : input.buttonTitle}
          </Btn>
        </form>
      )}
    </div>
  );
}
