/** Messages as the client keeps them. `transformMessage` creates them from records of the service. */

import type { MessageKind } from '../message-kinds';
import type { MessageStatus } from '../text/message-status';

export type MessageDirection = 'me' | 'them';

export interface Message {
  /** Digits for messages on the service; before that "pending-…". */
  id: string;
  /** The id that the sender's device gave the message. The service sends it back. */
  clientId?: string;
  topicId?: string | null;
  /** The channel post that a comment belongs to. */
  parentMessageId?: string | null;
  mediaGroupId?: string | null;
  from: MessageDirection;
  kind: MessageKind;
  system?: boolean;
  systemKind?: string;
  text: string;
  caption?: string;
  time: string;
  rawTime?: string;
  expiresAt?: string;
  scheduledAt?: string;
  status?: MessageStatus;
  views?: number;
  authorId?: string;
  senderChannel?: SenderChannel;
  author?: string;
  authorAvatar?: string;
  editedAt?: string;
  mediaUrl?: string;
  attachments?: Attachment[];
  transcription?: string;
  durationSec?: number;
  duration?: string;
  count?: number;
  file?: FileInfo;
  replyTo?: ReplyInfo;
  forwardFrom?: ForwardInfo;
  reactions?: Reaction[];
  messageStatuses?: MessageStatusEntry[];
  important?: boolean;
  importantAt?: string | null;
  commentsEnabled?: boolean;
  commentsChatId?: string | null;
  commentCount?: number;
  buttons?: InlineButton[][];
  poll?: Poll;
  location?: LocationInfo;
  contact?: ContactInfo;
  linkPreviewDisabled?: boolean;

  /** For messages of this device that were not delivered, or not yet */
  pending?: boolean;
  failed?: boolean;
  localOnly?: boolean;
  /** The newest message of the service when this one was written. This one stays below it, whatever the clock says. */
  writtenAfterId?: string;
  uploadStatus?: string;
}

/** What the user can change in a message before the service has confirmed it. */
export type MessageMark = 'text' | 'caption' | 'reactions' | 'messageStatuses';

export interface SenderChannel {
  id: string;
  name?: string;
  avatar?: string;
}

export interface Attachment {
  id?: string;
  attachmentId?: string;
  kind: string;
  url?: string;
  downloadUrl?: string;
  previewUrl?: string;
  mime?: string;
  name?: string;
  size?: number;
  sizeBytes?: number;
  uploadId?: string;
  localUrl?: string;
  uploadStatus?: string;
  durationSec?: number;
  transcription?: string;
  processingStatus?: string;
  meta?: AttachmentMeta;
}

export interface AttachmentMeta {
  width?: number;
  height?: number;
  duration?: number;
  transcription?: string;
  shape?: string;
  backgroundProcessing?: boolean;
  [key: string]: unknown;
}

export interface FileInfo {
  name: string;
  size: string;
  url?: string;
  mime?: string;
}

export interface ReplyInfo {
  id: string;
  text: string;
  author?: string;
  kind?: string;
  quote?: string;
}

export interface ForwardInfo {
  id?: string;
  type: 'bot' | 'user';
  name: string;
  username?: string;
}

export interface Reaction {
  reaction: string;
  count: number;
  userIds: number[];
  [key: string]: unknown;
}

export interface MessageStatusEntry {
  id: number;
  title: string;
  color: string;
  count: number;
  userIds: number[];
  createdAt: string | null;
}

export interface InlineButton {
  text: string;
  url?: string;
  data?: string;
  callbackData?: string;
}

export type PollOptionId = number | string;

export interface PollOption {
  id: PollOptionId;
  text: string;
  votes: number;
}

export interface Poll {
  id: number | string;
  question: string;
  description: string;
  coverUrl: string | null;
  allowRevote: boolean;
  multiple: boolean;
  anonymous: boolean;
  closedAt: string | null;
  myOptionIds: PollOptionId[];
  options: PollOption[];
}

export interface LocationInfo {
  lat: number;
  lng: number;
  title?: string;
  address?: string;
  city?: string;
  region?: string;
  country?: string;
  ip?: string;
  live?: boolean;
  indefinite?: boolean;
  expiresAt?: string;
  updatedAt?: string;
  receivedAt?: string;
  stoppedAt?: string;
  accuracy?: number;
  shareId?: string;
}

export interface ContactInfo {
  name?: string;
  phone?: string;
  userId?: string;
  userName?: string;
}
