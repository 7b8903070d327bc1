/** Builds paths of people, chats, messages and posts in the web app. */

import { type HandleTarget, isOwnServiceHost, type MessageTarget, readWebUrl } from './links';

export const handlePath = ({ handle, kind }: HandleTarget): string =>
  `/${kind === 'chat' ? 'c' : 'u'}/${encodeURIComponent(handle)}`;

export const messagePath = ({ chatId, messageId }: MessageTarget): string =>
  `/m/${encodeURIComponent(chatId)}?message=${encodeURIComponent(messageId)}`;

/** The public address of a channel's post. */
export const postPath = ({ handle, messageId }: { handle: string; messageId: string }): string =>
  `${handlePath({ handle, kind: 'chat' })}/${encodeURIComponent(messageId)}`;

/** The path of a channel's post, if the address leads to one. Otherwise empty. */
export function channelPostPath(address: string): string {
  const url = readWebUrl(address);
  const isPost = url && isOwnServiceHost(url) && /^\/c\/[^/]+\/[^/]+\/?$/i.test(url.pathname);
  return isPost ? url.pathname + url.search + url.hash : '';
}
