import type { Chat } from '../core/records/chat';
import type { TileTone } from '../ui/look/IconTile';
import type { IconName } from '../ui/look/TCIcon';
import type { PickedAttachment } from '../upload/pick-attachments';
import type { ComposerMode } from './composer-modes';
import type { ComposerTarget } from './send-composer-message';
import type { TypingNotices } from './typing-notices';
import type { TextField } from './use-text-field';

/** What a composer hands to everything that opens from it. */
export interface ComposerTools extends ComposerTarget {
  chat: Chat;
  field: TextField;
  notices: TypingNotices;
  /** Where the files wait that belong to the text in the field. */
  trayId: string;
  onCancelReply?: () => void;
  /** Opens something in place of what was open; "text" closes it. */
  setMode: (mode: ComposerMode) => void;
  /** Puts files beside the text and closes what they came from; says above the text why they do not go with it. */
  attach: (files: readonly PickedAttachment[], options?: { asFile?: boolean }) => void;
  /** What went wrong last, as it stands above the text. */
  error: string;
  setError: (text: string) => void;
  /** Asks for the permission that was missing, or says what went wrong. */
  fail: (error: unknown, text: string) => void;
}

export interface AttachmentEntry {
  icon: IconName;
  label: string;
  tone?: TileTone;
  /** Always, when missing. */
  isOffered?: (tools: ComposerTools) => boolean;
  run: (tools: ComposerTools, menu: { openSources: () => void }) => void;
}

/** What becomes a message of its own cannot be added to one that is being changed. */
const isNewMessage = ({ editingMsg }: ComposerTools): boolean => !editingMsg;

/**
 * The tabs of the attachment menu. The first one is what the menu itself shows; others open over it and lead back to
 * it.
 */
const ATTACHMENTS: readonly AttachmentEntry[] = [
  { icon: 'image', label: 'Галерея', run: () => {} },
  { icon: 'doc', label: 'Файл', tone: 'purple', run: (_tools, menu) => menu.openSources() },
  { icon: 'check-sq', label: 'Опрос', isOffered: isNewMessage, run: ({ setMode }) => setMode('poll') },
  {
    icon: 'map',
    label: 'Место',
    tone: 'green',
    isOffered: isNewMessage,
    run: ({ setMode }) => setMode('location'),
  },
  {
    icon: 'user',
    label: 'Контакт',
    tone: 'orange',
    isOffered: isNewMessage,
    run: ({ setMode }) => setMode('contact'),
  },
  { icon: 'video', label: 'Кружок', tone: 'red', isOffered: isNewMessage, run: ({ setMode }) => setMode('round') },
];

export const offeredAttachments = (tools: ComposerTools): AttachmentEntry[] =>
  ATTACHMENTS.filter(({ isOffered }) => isOffered?.(tools) ?? true);
