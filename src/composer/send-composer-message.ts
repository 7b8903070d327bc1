import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { toastRefusal } from '../chats/refusals';
import type { Chat } from '../core/records/chat';
import type { Attachment, Message } from '../core/records/message';
import { findMessage } from '../core/stores/chat-store';
import { useDelayedFlag } from '../ui/hooks/use-delayed-flag';
import { useIsShown } from '../ui/hooks/use-is-shown';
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
import { forgetEditedText, keepEditedText } from './use-edited-text';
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
  /** Ends the editing of a message, whether it was saved or not. */
  onCancelEdit?: (messageId: string) => void;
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
  /** Whether the edited message is being saved. The field and its files then belong to the next message. */
  isSaving: boolean;
  setSavedId: (messageId: string | null) => void;
}

/** A press so soon after sending a voice message is an accident. So it must not start another recording. */
const VOICE_COOLDOWN_MS = 1000;

/** Sends the composer's text, or saves it in the edited message. */
export function useComposerSending(target: ComposerTarget & { chat: Chat }, parts: ComposerParts) {
  const { field, trayId, draft, endTyping, setError, isSaving, setSavedId } = parts;
  const [isSlider, setSlider] = useState(false);
  const [sentVoiceId, setSentVoiceId] = useState<string | null>(null);
  const isCooledDown = useDelayedFlag(sentVoiceId, VOICE_COOLDOWN_MS);
  /** The last link that was added to the text decides about the preview of the whole message. */
  const isLinkPreviewOff = useRef(false);
  /** Cancels the saving that the user is waiting for. */
  const awaitedRun = useRef<AbortController>(null);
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
      if (hasContent && !isSaving) await saveEdit(target.editingMsg, written);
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

  const saveEdit = async ({ id }: Message, written: string) => {
    const run = new AbortController();
    awaitedRun.current = run;
    setError('');
    // A refused text returns when the message is edited again.
    keepEditedText(id, written);
    setSavedId(id);
    const files = pendingAttachments(trayId);
    const failure = await saveEditedMessage(target, written.trim(), files, run.signal).catch((reason: Error) => reason);
    if (!failure) forgetEditedText(id, written);
    if (run.signal.aborted) return;

    const isAwaited = awaitedRun.current === run;
    if (!failure) {
      dropPendingAttachments(trayId);
      if (isAwaited) target.onCancelEdit?.(id);
    } else {
      if (isShown.current) setError(failure.message);
      else toastRefusal('Не удалось сохранить сообщение', failure);
      // The edit of a deleted message has ended, and nobody can begin another one.
      if (!isAwaited && !findMessage(target.chat.id, id)) draft.giveBack(written);
    }
    if (isAwaited) stopWaiting();
  };

  /** Lets an unsaved text return to the field. The change may still be saved on the service. */
  const stopWaiting = () => {
    awaitedRun.current?.abort();
    awaitedRun.current = null;
    setSavedId(null);
  };
  const { editingMsg } = target;
  const editTrayId = editingMsg ? trayIdOf(writingPlaceOf(target), editingMsg) : '';
  const cancelEdit = () => {
    // Only an upload can be called off.
    if (pendingAttachments(editTrayId).length > 0) stopWaiting();
    if (editingMsg) target.onCancelEdit?.(editingMsg.id);
  };
  const leaveEdit = useEffectEvent((leftTrayId: string) => {
    // What is being saved still needs its files.
    if (!awaitedRun.current) dropPendingAttachments(leftTrayId);
    // Who only leaves the chat still waits for the change.
    if (!isShown.current) return;
    awaitedRun.current = null;
    setSavedId(null);
  });
  useEffect(() => (editTrayId ? () => leaveEdit(editTrayId) : undefined), [editTrayId]);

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
