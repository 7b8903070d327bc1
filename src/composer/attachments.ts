import type { Chat } from '../core/records/chat';
import type { TileTone } from '../ui/look/IconTile';
import type { IconName } from '../ui/look/TCIcon';
import type { PickedAttachment } from '../upload/pick-attachments';
import type { ComposerMode } from './composer-modes';
import type { ComposerTarget } from './send-composer-message';
import type { TypingNotices } from './typing-notices';
import type { TextField } from './use-text-field';

/** What the composer passes to everything that it opens. */
export interface ComposerTools extends ComposerTarget {
  chat: Chat;
  field: TextField;
  notices: TypingNotices;
  /** The tray of the files that belong to the text in the field. */
  trayId: string;
  onCancelReply?: () => void;
  /** Opens a mode and closes the present one. "text" only closes. */
  setMode: (mode: ComposerMode) => void;
  /**
   * Adds files to the text and closes the screen that they came from. If the files cannot be added, the reason is shown
   * above the text.
   */
  attach: (files: readonly PickedAttachment[], options?: { asFile?: boolean }) => void;
  /** The last error, which is shown above the text. */
  error: string;
  setError: (text: string) => void;
  /** Asks for a missing permission, or shows the error. */
  fail: (error: unknown, text: string) => void;
}

export interface AttachmentEntry {
  icon: IconName;
  label: string;
  tone?: TileTone;
  /** When this is missing, the entry is always offered. */
  isOffered?: (tools: ComposerTools) => boolean;
  run: (tools: ComposerTools, menu: { openSources: () => void }) => void;
}

/** Some entries create a message of their own. They cannot be added to an edited message. */
const isNewMessage = ({ editingMsg }: ComposerTools): boolean => !editingMsg;

/**
 * The tabs of the attachment menu. The menu itself shows the first one. The others open over the menu and return to it.
 */
const ATTACHMENTS: readonly AttachmentEntry[] = [
  { icon: 'image', label: 'Галерея', run: () => {} },
  { icon: 'doc', label: 'Файл', tone: 'purple', run: (_tools, menu) => menu.openSources() },
  {
    icon: 'check-sq',
    label: 'Опрос',
    // The service has to read a poll to count its votes.
    isOffered: (tools) => isNewMessage(tools) && tools.chat.kind !== 'secret',
    run: ({ setMode }) => setMode('poll'),
  },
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
