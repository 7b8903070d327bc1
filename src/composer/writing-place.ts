import type { Chat } from '../core/records/chat';
import type { ComposerTarget } from './send-composer-message';

/** A chat, or the comments on one of its posts. Each has its own text and files. */
export const writingPlaceOf = ({ chat, sendContext }: Pick<ComposerTarget, 'sendContext'> & { chat: Chat }): string =>
  sendContext?.parentMessageId ? `${chat.id}:${sendContext.parentMessageId}` : chat.id;
