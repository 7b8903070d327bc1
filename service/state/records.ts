/** What the service stores of people, chats and messages. How a client sees them is made in `views/`. */

type PersonalSettings = Record<string, unknown>;

export interface UserRow {
  id: number;
  /** Display name. */
  username: string;
  /** Handle, lower case, without "@". */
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
  /** Where the person heard of the app; empty until they answered. */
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
  /** The bot of a bot chat. */
  botId?: number;
  commentsEnabled?: boolean;
  verified?: boolean;
  selfDestructSeconds?: number;
  /** Pins that every member sees, newest last. */
  pins: number[];
  createdAt: string;
}

export type MemberType = 'user' | 'bot';

/** One person or bot in one chat, with everything that is theirs alone. */
export interface MemberRow {
  chatId: number;
  /** The id of the person, or of the bot: the two kinds count apart. */
  userId: number;
  type: MemberType;
  role: MemberRole;
  joinedAt: string;
  /** The own read mark: the id of the last message read. */
  lastReadId: number;
  /** What the others see of it: stays behind when the person reads silently. */
  shownReadId: number;
  /** When the shown mark reached which message, oldest first. */
  reads?: [messageId: number, at: string][];
  markedUnread?: boolean;
  pinnedAt?: string;
  muted?: boolean;
  mutedUntil?: string;
  archived?: boolean;
  autoArchive?: boolean;
  draft?: string;
  /** In a group with topics: the entry of all messages is switched off. */
  allTopicsHidden?: boolean;
  /** Pins only for this person. */
  pins: number[];
  /** Pins of the chat that this person has taken down for themselves. */
  droppedPins?: number[];
  /** A private chat stands in a list only once it holds a message or its owner opened it. */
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
  /** On a comment: the post it belongs to. */
  parentMessageId?: number;
  mediaGroupId?: string;
  senderId?: number;
  senderBotId?: number;
  /** A post signed by its channel. */
  asChannel?: boolean;
  body: string;
  attachments: AttachmentRecord[];
  createdAt: string;
  editedAt?: string;
  expiresAt?: string;
  /** Set while the message waits for its time; nobody but its author sees it. */
  scheduledAt?: string;
  silent?: boolean;
  replyTo?: { id: number; quote?: string };
  /** Its first author, or the channel it was posted by. */
  forwardedFrom?: { senderId?: number; senderBotId?: number; chatId?: number };
  /** Emoji to the ids of the people who gave it. */
  reactions: Record<string, number[]>;
  /** User ids to the time of their last reaction. */
  reactedAt?: Record<string, string>;
  /** Group marks: status id to the people who set it. */
  marks: Record<string, { userIds: number[]; createdAt: string }>;
  /** User ids to the time of their mark; an empty one sets aside the mark for all. */
  importantFor: Record<string, string>;
  importantForAll?: string;
  deletedFor: number[];
  pollId?: number;
  inlineKeyboard?: Record<string, unknown>[][];
  linkPreviewDisabled?: boolean;
  /** Sent by the service in somebody's name: nothing answers it by itself. */
  automatic?: boolean;
  system?: boolean;
  systemKind?: string;
  /** On a channel post: who has seen it, with the last time. Openings in the feed count apart. */
  views?: Record<string, string>;
  feedViews?: Record<string, string>;
}
