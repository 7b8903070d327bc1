import type { Message } from '../../core/records/message';
import { notificationKindLabel } from '../../core/text/kind-labels';
import { previewText } from '../../core/text/preview-text';
import { isRoundAttachment, isVisualAttachment } from '../media/attachment-kinds';
import { isBigEmojiMessage } from '../text/emoji';

interface BubblePlace {
  isGroupChat: boolean;
  showSenderAvatar: boolean;
  /** Whether this is the first of several messages by one author. */
  startsRun: boolean;
  areCommentsOn: boolean;
  largeEmoji: boolean;
}

/** What the frame around a message's content looks like. */
interface BubbleLook {
  /** Stickers and video notes without a caption have no bubble. */
  isBare: boolean;
  isEmojiOnly: boolean;
  hasAuthor: boolean;
  /** Pictures, videos and albums reach closer to the bubble's edge than texts. */
  isMedia: boolean;
  /** The picture fills the whole bubble. */
  isMediaOnly: boolean;
}

export function bubbleLookOf(msg: Message, place: BubblePlace): BubbleLook {
  const { isGroupChat, showSenderAvatar, startsRun } = place;
  const isAuthorNamed = isGroupChat && Boolean(msg.author);
  const hasReference = Boolean(msg.replyTo || msg.forwardFrom);
  const hasCaption = (msg.caption ?? msg.text ?? '').trim() !== '';
  const hasParts = [msg.buttons, msg.messageStatuses, msg.reactions].some((parts) => parts?.length);
  const hasBelow = hasParts || place.areCommentsOn;
  const isMedia = isVisualMessage(msg);
  // An avatar already shows the author of large emoji. In a group, emoji without an avatar need a bubble with the name.
  const isEmojiOnly = isBigEmojiMessage(msg, place.largeEmoji) && !hasReference && (showSenderAvatar || !isAuthorNamed);
  const hasAuthor = isAuthorNamed && startsRun && !isEmojiOnly && !(showSenderAvatar && msg.from === 'me');
  return {
    isBare: msg.kind === 'sticker' || (msg.kind === 'round' && !hasCaption),
    isEmojiOnly,
    hasAuthor,
    isMedia,
    isMediaOnly: isMedia && !hasAuthor && !msg.system && !hasReference && !hasCaption && !hasBelow,
  };
}

const isVisualMessage = ({ kind, attachments = [] }: Message): boolean =>
  kind === 'photo' ||
  kind === 'video' ||
  attachments.some((file) => isVisualAttachment(file) || isRoundAttachment(file));

/** A message's name for screen readers, for example "Сообщение от Анны: Фото: Вид с моста". */
export function messageName(msg: Message): string {
  const sender = msg.author ? `Сообщение от ${msg.author}` : 'Входящее сообщение';
  return joinWords(msg.from === 'me' ? 'Ваше сообщение' : sender, messageInWords(msg, 80));
}

/** What a message contains, for example "Фото: Вид с моста". */
export const messageInWords = ({ kind, attachments = [], text, caption, poll }: Message, limit: number): string =>
  joinWords(
    notificationKindLabel(attachments[0]?.kind ?? kind),
    kind === 'file' ? attachments[0]?.name : undefined,
    previewText(text || caption || poll?.question, limit),
  );

const joinWords = (...words: (string | undefined)[]): string => words.filter(Boolean).join(': ');
