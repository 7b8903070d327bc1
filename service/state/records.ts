/** The stored records of users, chats and messages. The files `*-view.ts` create the records for clients. */

type PersonalSettings = Record<string, unknown>;

export interface UserRow {
  id: number;
  /** The display name. */
  username: string;
  /** The handle in lower case, without "@". */
  login: string;
  avatar?: string;
  about?: string;
  aboutLong?: string;
  phone?: string;
  email?: string;
  additionalEmail?: string;
  gender?: string;
  city?: string;
  country?: string;
  statuses: string[];
  relationshipStatus?: string;
  relationshipPartnerUserId?: number;
  birthDate?: string;
  publicKey?: string;
  personalization?: { type: string; value: string };
  social?: Record<string, string>;
  permissions?: Record<string, string>;
  comment?: { text: string; status: string };
  /** Where the user heard of the app. Empty until they have answered. */
  onboardingSource?: string;
  onboardingDetail?: string;
  settings: PersonalSettings;
  privacy: Record<string, string>;
  lastSeenAt?: string;
  appVersion?: string;
  /** Set while the account is locked. */
  bans?: { typeLabel?: string; reasonLabel?: string; details?: string; expiresAt?: string }[];
  createdAt: string;
}

export interface SessionRow {
  id: number;
  userId: number;
  deviceId?: string;
  userAgent?: string;
  transport?: string;
  ip?: string;
  city?: string;
  country?: string;
  createdAt: string;
  updatedAt: string;
}

export type ChatType = 'private' | 'secret' | 'group' | 'channel' | 'bot' | 'saved';
export type MemberRole = 'owner' | 'admin' | 'member';

export interface ChatRow {
  id: number;
  type: ChatType;
  title?: string;
  description?: string;
  avatar?: string;
  login?: string;
  visibility: 'public' | 'private';
  /** The bot, if this is the chat with a bot. */
  botId?: number;
  commentsEnabled?: boolean;
  verified?: boolean;
  selfDestructSeconds?: number;
  /** Pins for all members, newest last. */
  pins: number[];
  createdAt: string;
}

export type MemberType = 'user' | 'bot';

/** A user or bot in a chat, with their own settings for it. */
export interface MemberRow {
  chatId: number;
  /** The id of the user or bot. Users and bots have separate ids. */
  userId: number;
  type: MemberType;
  role: MemberRole;
  joinedAt: string;
  /** The id of the last message that the user has read. */
  lastReadId: number;
  /** The read mark that others see. It stays behind when the user reads silently. */
  shownReadId: number;
  /** When the visible read mark reached each message, oldest first. */
  reads?: [messageId: number, at: string][];
  markedUnread?: boolean;
  pinnedAt?: string;
  muted?: boolean;
  mutedUntil?: string;
  archived?: boolean;
  autoArchive?: boolean;
  draft?: string;
  /** In a group with topics: whether the user has hidden the entry for all messages. */
  allTopicsHidden?: boolean;
  /** All that was pinned for this user when they last pinned for themselves, newest last. The chat's later pins follow. */
  pins: number[];
  /** Pins of the chat that this user has removed for themselves. */
  droppedPins?: number[];
  /** Hides a private chat from the user's list until it has a message or the user opens it. */
  hidden?: boolean;
  blocked?: boolean;
}

export interface AttachmentRecord {
  attachmentId?: number;
  kind: string;
  url: string;
  downloadUrl?: string;
  previewUrl?: string;
  mime?: string;
  name?: string;
  size?: number;
  sizeBytes?: number;
  transcription?: { text: string };
  meta?: Record<string, unknown>;
}

export interface MessageRow {
  id: number;
  chatId: number;
  clientId?: string;
  topicId?: number;
  /** For comments: the post. */
  parentMessageId?: number;
  mediaGroupId?: string;
  senderId?: number;
  senderBotId?: number;
  /** Whether the post is signed by its channel. */
  asChannel?: boolean;
  body: string;
  attachments: AttachmentRecord[];
  createdAt: string;
  editedAt?: string;
  expiresAt?: string;
  /** When the message will be published. Until then, only its author sees it. */
  scheduledAt?: string;
  /** Its author might not write here at that time. It stays scheduled: later, nobody expects it any more. */
  missed?: boolean;
  silent?: boolean;
  replyTo?: { id: number; quote?: string };
  /** The original author, or the channel that published the message. */
  forwardedFrom?: { senderId?: number; senderBotId?: number; chatId?: number };
  /** The ids of the users who gave each emoji. */
  reactions: Record<string, number[]>;
  /** When each user last reacted, by user id. */
  reactedAt?: Record<string, string>;
  /** The statuses of the group on this message, and the users who set them. */
  marks: Record<string, { userIds: number[]; createdAt: string }>;
  /** When each user has marked the message as important. An empty time removes the mark for everybody for this user. */
  importantFor: Record<string, string>;
  importantForAll?: string;
  deletedFor: number[];
  pollId?: number;
  inlineKeyboard?: Record<string, unknown>[][];
  linkPreviewDisabled?: boolean;
  /** Sent automatically in a user's name. Other automatic answers ignore it. */
  automatic?: boolean;
  system?: boolean;
  systemKind?: string;
  /** For channel posts: who has seen the post, and when last. Views in the feed are counted separately. */
  views?: Record<string, string>;
  feedViews?: Record<string, string>;
}
