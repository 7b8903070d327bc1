/** Chats as the client keeps them. `transformChat` creates them from records of the service. */

import type { AvatarColor } from '../text/initials';
import type { MessageStatus } from '../text/message-status';
import type { Message, MessageDirection } from './message';

export type ChatKind = 'dm' | 'secret' | 'group' | 'channel' | 'bot';

export interface Chat {
  /** Digits for chats on the service; else "peer:<userId>", "saved:pending", "system:<login>" or "bot:<botId>". */
  id: string;
  originalChatId?: string;
  kind: ChatKind;
  name: string;
  initials: string;
  color: AvatarColor;
  avatar?: string;
  description?: string;
  login?: string;

  // The last message, as the list shows it
  /** Empty when the list should take the text from the last loaded message. */
  preview: string;
  /** The label from when the record was made; empty without a last message. Screens use `lastMessageAt` instead. */
  time: string;
  lastMessageId?: string;
  lastMessageAt?: string;
  lastMessageFrom?: MessageDirection;
  lastMessageSenderId?: string;
  lastMessageStatus?: MessageStatus;
  /** The deleted message that `lastMessageId` has replaced. */
  lastMessageSupersedesId?: string;
  draft?: string;

  unread: number;
  manualUnread?: boolean;
  lastReadMessageId?: number | null;
  /** The other side has read every message up to this id. */
  peerReadUpToId?: number;

  pinned: boolean;
  pinnedAt?: string | null;
  archived?: boolean;
  autoArchive?: boolean;
  muted?: boolean;
  saved?: boolean;
  /** Created on this device for an official account. The service does not have this chat yet. */
  systemVirtual?: boolean;
  encrypted?: boolean;
  selfDestructSeconds?: number;

  // Membership and rights
  isMember?: boolean;
  publicPreview?: boolean;
  /** The handle under which people who are no members read a public chat. */
  openHandle?: string;
  myRole?: string;
  visibility?: 'public' | 'private';
  privateAccess?: boolean;
  commentsEnabled?: boolean;
  members?: ChatMemberPreview[];
  subscribers?: number;

  // Marks
  verified?: boolean;
  official?: boolean;
  projectOfficial?: boolean;
  statuses?: string[];
  badges?: string[];

  // The other person
  peerId?: string;
  online?: boolean;
  lastSeenAt?: string;
  phone?: string;
  bio?: string;
  appVersion?: string;
  relationshipStatus?: string;
  relationshipPartnerUserId?: string;
  relationshipPartner?: string;
  birthDate?: string;
  blockedByMe?: boolean;
  blockedByThem?: boolean;
  business?: Record<string, unknown>;

  // The bot
  botUsername?: string;
  /** The id of the bot, if the chat with it does not exist yet. */
  botEntityId?: string;
  botEnabled?: boolean;
  ownedBot?: boolean;
  botCommands?: BotCommand[];

  pinnedMessages?: PinnedMessageRef[];
  /** The loaded part of the history, oldest first. */
  messages?: Message[];
}

/** The fields of a chat that describe its last message. */
export type LastMessageSummary = Pick<
  Chat,
  | 'preview'
  | 'time'
  | 'lastMessageId'
  | 'lastMessageAt'
  | 'lastMessageFrom'
  | 'lastMessageSenderId'
  | 'lastMessageStatus'
>;

export interface ChatMemberPreview {
  name?: string;
  login?: string;
  initials: string;
  color: AvatarColor;
  avatar?: string;
}

export interface BotCommand {
  command: string;
  description: string;
}

export interface PinnedMessageRef {
  id: string;
  parentMessageId: string | null;
  body: string;
  senderId: string | null;
  attachmentKind: string | null;
  attachmentCount: number;
}

export interface ChatFolder {
  id: string;
  name: string;
  filters?: Record<string, unknown>;
  pinned?: string[];
  autoArchive?: boolean;
  categories?: string[];
  chatIds: string[];
}
