import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { toastRefusal } from '../chats/refusals';
import type { Chat } from '../core/records/chat';
import type { Attachment, Message } from '../core/records/message';
import { useDelayedFlag } from '../ui/hooks/use-delayed-flag';
import { useIsShown } from '../ui/hooks/use-is-shown';
import {
  dropPendingAttachments,
  giveBackAttachments,
  pendingAttachments,
  takePendingAttachments,
} from './attaching/trays';
import { setComposerMode } from './composer-modes';
import { queueNewMessage } from './queue-new-message';
import { saveEditedMessage } from './save-edited-message';
import type { SendOptions } from './sending/outbox';
import type { ComposerDraft } from './use-composer-draft';
import type { TextField } from './use-text-field';

export interface ComposerTarget {
  /** Added to every message: the topic, or the post that is commented on. */
  sendContext?: Pick<SendOptions, 'topicId' | 'parentMessageId'>;
  replyTo?: Message | null;
  replyQuote?: string | null;
  /** Whether the answer was begun on an earlier visit to the chat. */
  isReplyKept?: boolean;
  onCancelReply?: () => void;
  editingMsg?: Message | null;
  /** Ends the editing, whether the message was saved or not. */
  onCancelEdit?: () => void;
  /**
   * The conversation's `handleSend`. Resolves with true when the message is safely stored on this device. Missing while
   * a message is being edited.
   */
  onSend?: (text: string, attachments: Attachment[], replyToId?: string, options?: SendOptions) => Promise<boolean>;
  /** Saves the edited message. Missing unless the user edits a message. */
  onEdit?: (text: string, attachments?: Attachment[]) => Promise<unknown>;
}

interface ComposerParts {
  field: TextField;
  trayId: string;
  draft: ComposerDraft;
  endTyping: () => void;
  setError: (text: string) => void;
}

/** A press so soon after sending a voice message is an accident. So it must not start another recording. */
const VOICE_COOLDOWN_MS = 1000;

/** Sends the composer's text, or saves it in the edited message. */
export function useComposerSending(target: ComposerTarget & { chat: Chat }, parts: ComposerParts) {
  const { field, trayId, draft, endTyping, setError } = parts;
  const [isBusy, setBusy] = useState(false);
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
      if (hasContent && !isBusy) await saveEdit(text);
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

  const saveEdit = async (text: string) => {
    const run = new AbortController();
    awaitedRun.current = run;
    setError('');
    setBusy(true);
    const files = pendingAttachments(trayId);
    const failure = await saveEditedMessage(target, text, files, run.signal).catch((reason: Error) => reason);
    if (awaitedRun.current !== run) return;
    if (!isShown.current) return void (failure && toastRefusal('Не удалось сохранить сообщение', failure));
    stopWaiting();
    if (failure) setError(failure.message);
    else target.onCancelEdit?.();
  };

  /** Lets the user write again. The change may still be saved on the service. */
  const stopWaiting = () => {
    awaitedRun.current?.abort();
    awaitedRun.current = null;
    setBusy(false);
  };
  const leaveEdit = useEffectEvent((editTrayId: string) => {
    // Who only leaves the chat still wants the change.
    if (isShown.current) stopWaiting();
    dropPendingAttachments(editTrayId);
  });
  const isEditing = Boolean(target.editingMsg);
  useEffect(() => (isEditing ? () => leaveEdit(trayId) : undefined), [isEditing, trayId]);

  const setLinkPreview = (isOn: boolean) => {
    isLinkPreviewOff.current = !isOn;
  };

  return {
    isBusy,
    isSlider,
    setSlider,
    isCoolingDown: sentVoiceId !== null && !isCooledDown,
    setLinkPreview,
    sendComposerMessage,
    cancelComposerUpload: stopWaiting,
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
