import type { Chat } from '../core/records/chat';
import type { IconName } from '../ui/look/TCIcon';
import type { ComposerMode } from './composer-modes';
import type { ComposerTarget } from './send-composer-message';
import type { TypingNotices } from './typing-notices';
import type { TextField } from './use-text-field';

/** What a composer hands to everything that opens from it. */
export interface ComposerTools extends ComposerTarget {
  chat: Chat;
  field: TextField;
  notices: TypingNotices;
  onCancelReply?: () => void;
  /** Opens something in place of what was open; "text" closes it. */
  setMode: (mode: ComposerMode) => void;
  /** Shows above the text what went wrong. */
  setError: (text: string) => void;
}

export interface AttachmentEntry {
  icon: IconName;
  label: string;
  /** Always, when missing. */
  isOffered?: (tools: ComposerTools) => boolean;
  run: (tools: ComposerTools) => void;
}

/**
 * What the paper clip offers; it appears with the first entry. The order is: "Галерея", "Файл", "Опрос", "Место",
 * "Контакт", "Кружок".
 */
const ATTACHMENTS: readonly AttachmentEntry[] = [];

export const offeredAttachments = (tools: ComposerTools): AttachmentEntry[] =>
  ATTACHMENTS.filter(({ isOffered }) => isOffered?.(tools) ?? true);
