import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { messageOf } from '../core/api/api-errors';
import type { Attachment, Message } from '../core/records/message';
import { vibrateNotification } from '../platform/haptics';
import type { SendOptions } from './sending/outbox';
import type { ComposerDraft } from './use-composer-draft';
import type { TextField } from './use-text-field';

export interface ComposerTarget {
  /** What belongs to every message written here: a topic, the post that is commented on. */
  sendContext?: Pick<SendOptions, 'topicId' | 'parentMessageId'>;
  replyTo?: Message | null;
  replyQuote?: string | null;
  editingMsg?: Message | null;
  /** Ends the editing, saved or not. */
  onCancelEdit?: () => void;
  /** True once the message would survive a crash. Missing while a message is being edited. */
  onSend?: (text: string, attachments: Attachment[], replyToId?: string, options?: SendOptions) => Promise<boolean>;
  /** Saves the edited message. Present only while a message is being edited. */
  onEdit?: (text: string, attachments?: Attachment[]) => Promise<unknown>;
}

interface ComposerParts {
  field: TextField;
  draft: ComposerDraft;
  endTyping: () => void;
}

/** Sending and saving what stands in the composer. */
export function useComposerSending(target: ComposerTarget, { field, draft, endTyping }: ComposerParts) {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');
  /** The last link added to the text decides for the whole message. */
  const isLinkPreviewOff = useRef(false);
  /** The saving that the user waits for. */
  const awaitedRun = useRef<object>(null);

  const sendComposerMessage = async (extraOptions?: SendOptions) => {
    const written = field.read();
    const text = written.trim();
    endTyping();
    if (target.editingMsg) {
      const isEmptied = !text && !target.editingMsg.attachments?.length;
      if (!isEmptied && !isBusy) await saveEditedMessage(text);
      return;
    }
    if (!text) return;

    setError('');
    const sending = send(text, target, buildOptions(target, extraOptions, isLinkPreviewOff.current));
    isLinkPreviewOff.current = false;
    draft.handOver();
    field.write('');
    field.focusAtEnd();
    try {
      await sending;
    } catch (failure) {
      setError((failure as Error).message);
      draft.giveBack(written);
    }
  };

  const saveEditedMessage = async (text: string) => {
    const run = {};
    awaitedRun.current = run;
    setError('');
    setBusy(true);
    const failure = await saveEdit(text, target).catch((reason: Error) => reason);
    if (awaitedRun.current !== run) return;
    stopWaiting();
    if (failure) setError(failure.message);
    else target.onCancelEdit?.();
  };

  /** Gives the text back to the user. What was sent may arrive all the same. */
  const stopWaiting = () => {
    awaitedRun.current = null;
    setBusy(false);
  };
  const leaveEdit = useEffectEvent(stopWaiting);
  const editedId = target.editingMsg?.id;
  useEffect(() => () => leaveEdit(), [editedId]);

  const setLinkPreview = (isOn: boolean) => {
    isLinkPreviewOff.current = !isOn;
  };

  return { isBusy, error, setError, setLinkPreview, sendComposerMessage, cancelComposerUpload: stopWaiting };
}

async function send(text: string, { onSend, replyTo }: ComposerTarget, options?: SendOptions): Promise<void> {
  try {
    const isSent = await onSend?.(text, [], replyTo?.id, options);
    if (!isSent) throw new Error('Не удалось отправить сообщение');
    vibrateNotification('success');
  } catch (error) {
    vibrateNotification('error');
    throw new Error(describeFailure(error as Error), { cause: error });
  }
}

async function saveEdit(text: string, { onEdit }: ComposerTarget): Promise<void> {
  const failure = 'Не удалось сохранить сообщение';
  try {
    if ((await onEdit?.(text)) === false) throw new Error(failure);
  } catch (error) {
    throw new Error(messageOf(error, failure), { cause: error });
  }
}

function buildOptions(
  { sendContext, replyTo, replyQuote }: ComposerTarget,
  extraOptions: SendOptions | undefined,
  isLinkPreviewOff: boolean,
): SendOptions | undefined {
  const options: SendOptions = {
    ...sendContext,
    ...extraOptions,
    ...(isLinkPreviewOff && { linkPreviewDisabled: true }),
    ...(replyTo && replyQuote && { replyQuote }),
  };
  return Object.keys(options).length > 0 ? options : undefined;
}

const CONNECTION_WORDS =
  /unable to resolve host|no address associated with hostname|failed to fetch|network error|offline|socket connection timeout/i;

function describeFailure({ message }: Error): string {
  if (!CONNECTION_WORDS.test(message)) return message || 'Не удалось отправить сообщение';
  return 'Нет связи с сервером. Проверьте подключение и повторите отправку. Текст и вложения сохранены в поле ввода.';
}
