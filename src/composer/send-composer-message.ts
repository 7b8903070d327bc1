import { type Dispatch, type SetStateAction, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { Chat } from '../core/records/chat';
import type { Attachment, Message } from '../core/records/message';
import { findMessage } from '../core/stores/chat-store';
import { useDelayedFlag } from '../ui/hooks/use-delayed-flag';
import { useIsShown } from '../ui/hooks/use-is-shown';
import { toastRefusal } from '../ui/layers/refusals';
import {
  dropPendingAttachments,
  giveBackAttachments,
  pendingAttachments,
  takePendingAttachments,
  trayIdOf,
} from './attaching/trays';
import { setComposerMode } from './composer-modes';
import { queueNewMessage } from './queue-new-message';
import { saveEditedMessage } from './save-edited-message';
import type { SendOptions } from './sending/outbox';
import type { ComposerDraft } from './use-composer-draft';
import { forgetEditedText, keepEditedText, takeOwnDeletion } from './use-edited-text';
import type { TextField } from './use-text-field';
import { writingPlaceOf } from './writing-place';

export interface ComposerTarget {
  /** Added to every message: the topic, or the post that is commented on. */
  sendContext?: Pick<SendOptions, 'topicId' | 'parentMessageId'>;
  replyTo?: Message | null;
  replyQuote?: string | null;
  /** Whether the answer was begun on an earlier visit to the chat. */
  isReplyKept?: boolean;
  onCancelReply?: () => void;
  editingMsg?: Message | null;
  /** Ends this edit, whether the message was saved or not. */
  onCancelEdit?: (edit: Message) => void;
  /** The conversation's `handleSend`. Resolves with true when the message is safely stored on this device. */
  onSend?: (text: string, attachments: Attachment[], replyToId?: string, options?: SendOptions) => Promise<boolean>;
  /** Saves an edited message. */
  onEdit?: (messageId: string, text: string, attachments?: Attachment[]) => Promise<unknown>;
}

interface ComposerParts {
  field: TextField;
  trayId: string;
  draft: ComposerDraft;
  endTyping: () => void;
  setError: (text: string) => void;
  /** The edit that was saved last, or is being saved. The field and its files then belong to the next message. */
  saved: Message | null;
  setSaved: Dispatch<SetStateAction<Message | null>>;
}

/** A press so soon after sending a voice message is an accident. So it must not start another recording. */
const VOICE_COOLDOWN_MS = 1000;

/** Sends the composer's text, or saves it in the edited message. */
export function useComposerSending(target: ComposerTarget & { chat: Chat }, parts: ComposerParts) {
  const { field, trayId, draft, endTyping, setError, saved, setSaved } = parts;
  const [isSlider, setSlider] = useState(false);
  const [sentVoiceId, setSentVoiceId] = useState<string | null>(null);
  const isCooledDown = useDelayedFlag(sentVoiceId, VOICE_COOLDOWN_MS);
  /** The last link that was added to the text decides about the preview of the whole message. */
  const isLinkPreviewOff = useRef(false);
  /** Calls off the last saving. */
  const lastRun = useRef<AbortController>(null);
  const isShown = useIsShown();

  /** Sends what stands in the composer as a new message, or saves the edited message. */
  const sendComposerMessage = async (extraOptions?: SendOptions) => {
    const written = field.read();
    const text = written.trim();
    endTyping();
    // A picker gives its place back to the phone's keyboard.
    setComposerMode(target.chat.id, 'text');
    if (target.editingMsg) {
      const hasContent = text || target.editingMsg.attachments?.length || pendingAttachments(trayId).length;
      // A second press was not meant for the next message.
      if (hasContent && target.editingMsg !== saved) await saveEdit(target.editingMsg, written);
      return;
    }
    const files = takePendingAttachments(trayId);
    if (!text && files.length === 0) return;

    setError('');
    const options = buildOptions(target, extraOptions, isLinkPreviewOff.current, files.length);
    const sending = queueNewMessage(target, { text, files, options, isSlider });
    isLinkPreviewOff.current = false;
    // The outbox has stored a text by now. The upload queue may have to load first.
    draft.handOver(files.length > 0 ? sending : undefined);
    field.write('');
    field.focusAtEnd();
    try {
      await sending;
    } catch (failure) {
      setError((failure as Error).message);
      if (options?.linkPreviewDisabled) isLinkPreviewOff.current = true;
      draft.giveBack(written);
      giveBackAttachments(trayId, files);
      return;
    }
    // For messages without files, sending itself ends the answer.
    if (files.length > 0) target.onCancelReply?.();
    setSentVoiceId(files.find(({ kind }) => kind === 'voice')?.id ?? null);
  };

  const saveEdit = async (edit: Message, written: string) => {
    const run = new AbortController();
    lastRun.current = run;
    setError('');
    // A refused text returns when the message is edited again.
    keepEditedText(edit.id, written);
    setSaved(edit);
    const saving = saveEditedMessage(edit.id, written.trim(), trayId, target.onEdit, run.signal);
    const failure = await saving.catch((reason: Error) => reason);
    if (!failure) forgetEditedText(edit.id, written);
    if (run.signal.aborted) return;
    if (!isShown.current) return void (failure && toastRefusal('Не удалось сохранить сообщение', failure));
    if (!failure) return target.onCancelEdit?.(edit);
    if (takeOwnDeletion(edit.id)) return;
    setError(failure.message);
    setSaved((last) => (last === edit ? null : last));
    // The edit of a deleted message has ended, and nobody can begin another one.
    if (!findMessage(target.chat.id, edit.id)) draft.giveBack(written);
  };

  /** Lets an unsaved text return to the field. The change may still be saved on the service. */
  const stopWaiting = () => {
    lastRun.current?.abort();
    setSaved(null);
  };
  const { editingMsg } = target;
  const editTrayId = editingMsg ? trayIdOf(writingPlaceOf(target), editingMsg) : '';
  const cancelEdit = () => {
    if (!editingMsg) return;
    // Only an upload can be called off.
    if (editingMsg === saved && pendingAttachments(editTrayId).length > 0) {
      stopWaiting();
      forgetEditedText(editingMsg.id);
    }
    target.onCancelEdit?.(editingMsg);
  };
  const leaveEdit = useEffectEvent((edit: Message, leftTrayId: string) => {
    // What is being saved still needs its files.
    if (edit !== saved) dropPendingAttachments(leftTrayId);
  });
  useEffect(() => (editingMsg ? () => leaveEdit(editingMsg, editTrayId) : undefined), [editingMsg, editTrayId]);

  const setLinkPreview = (isOn: boolean) => {
    isLinkPreviewOff.current = !isOn;
  };

  return {
    isSlider,
    setSlider,
    isCoolingDown: sentVoiceId !== null && !isCooledDown,
    setLinkPreview,
    sendComposerMessage,
    cancelComposerUpload: stopWaiting,
    cancelEdit,
  };
}

function buildOptions(
  { sendContext, replyTo, replyQuote }: ComposerTarget,
  extraOptions: SendOptions | undefined,
  isLinkPreviewOff: boolean,
  fileCount: number,
): SendOptions | undefined {
  const options: SendOptions = {
    ...sendContext,
    ...extraOptions,
    ...(isLinkPreviewOff && { linkPreviewDisabled: true }),
    ...(fileCount > 1 && { sendMode: 'group' }),
    ...(replyTo && replyQuote && { replyQuote }),
  };
  return Object.keys(options).length > 0 ? options : undefined;
}
