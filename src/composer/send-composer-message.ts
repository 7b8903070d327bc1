import { useEffect } from 'react';
import type { Chat } from '../core/records/chat';
import type { Attachment, Message } from '../core/records/message';
import { findEdit } from '../message/unsaved-edits';
import { giveBackAttachments, pendingAttachments, takePendingAttachments } from './attaching/trays';
import { setComposerMode } from './composer-modes';
import { changeMessageLook, useMessageLook } from './message-look';
import { hasAlbum, queueNewMessage } from './queue-new-message';
import type { SendOptions } from './sending/outbox';
import type { ComposerDraft } from './use-composer-draft';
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
  onCancelEdit?: () => void;
  /** The conversation's `handleSend`. Resolves with true when the message is safely stored on this device. */
  onSend?: (text: string, attachments: Attachment[], replyToId?: string, options?: SendOptions) => Promise<boolean>;
  /** Ends the edit and saves the text with the files from its tray. */
  onEdit?: (text: string) => void;
}

interface ComposerParts {
  field: TextField;
  trayId: string;
  draft: ComposerDraft;
  endTyping: () => void;
  setError: (text: string) => void;
}

/** Sends the composer's text, or saves it in the edited message. */
export function useComposerSending(target: ComposerTarget & { chat: Chat }, parts: ComposerParts) {
  const { field, trayId, draft, endTyping, setError } = parts;
  const placeId = writingPlaceOf(target.chat.id, target.sendContext);
  const { isSlider = false, isLinkPreviewOff = false } = useMessageLook(placeId);
  const setSlider = (isOn: boolean) => changeMessageLook(placeId, { isSlider: isOn });
  const setLinkPreview = (isOn: boolean) => changeMessageLook(placeId, { isLinkPreviewOff: !isOn });
  // The next album of this visit looks alike. A later one does not.
  useEffect(
    () => () => {
      if (!hasAlbum(pendingAttachments(placeId))) changeMessageLook(placeId, { isSlider: false });
    },
    [placeId],
  );

  /** Sends what stands in the composer as a new message, or saves the edited message. */
  const sendComposerMessage = async (extraOptions?: SendOptions) => {
    const written = field.read();
    const text = written.trim();
    endTyping();
    // A picker gives its place back to the phone's keyboard.
    setComposerMode(target.chat.id, 'text');
    if (target.editingMsg) {
      const { id, attachments } = target.editingMsg;
      const hasNewFiles = pendingAttachments(trayId).length > 0;
      // Another device may have changed the text since. Who has changed nothing here leaves it alone.
      if (findEdit(id)?.begun === undefined && !hasNewFiles) target.onCancelEdit?.();
      else if (text || attachments?.length || hasNewFiles) target.onEdit?.(written);
      return;
    }
    const files = takePendingAttachments(trayId);
    if (!text && files.length === 0) return;

    setError('');
    // The link may be gone again.
    const hasPlainLink = isLinkPreviewOff && text.includes('](');
    const options = buildOptions(target, extraOptions, hasPlainLink, files.length);
    const sending = queueNewMessage(target, { text, files, options, isSlider });
    if (isLinkPreviewOff) setLinkPreview(true);
    // The outbox has stored a text by now. The upload queue may have to load first.
    draft.handOver(files.length > 0 ? sending : undefined);
    field.write('');
    field.focusAtEnd();
    try {
      await sending;
    } catch (failure) {
      setError((failure as Error).message);
      if (hasPlainLink) setLinkPreview(false);
      draft.giveBack(written);
      giveBackAttachments(trayId, files);
      return;
    }
    // For messages without files, sending itself ends the answer.
    if (files.length > 0) target.onCancelReply?.();
  };

  return {
    isSlider,
    setSlider,
    setLinkPreview,
    sendComposerMessage,
  };
}

function buildOptions(
  { sendContext, replyTo, replyQuote }: ComposerTarget,
  extraOptions: SendOptions | undefined,
  hasPlainLink: boolean,
  fileCount: number,
): SendOptions | undefined {
  const options: SendOptions = {
    ...sendContext,
    ...extraOptions,
    ...(hasPlainLink && { linkPreviewDisabled: true }),
    ...(fileCount > 1 && { sendMode: 'group' }),
    ...(replyTo && replyQuote && { replyQuote }),
  };
  return Object.keys(options).length > 0 ? options : undefined;
}
