/** Opens links. The first load needs only `links.ts`. */

import { emitAppEvent } from '../../core/events';
import { goToPage } from '../../core/page-address';
import { openExternalUrl } from '../../platform/browser/external-links';
import { uncoverPanes } from '../../ui/layers/uncover-panes';
import { shieldFromSecondPress } from '../../ui/second-press';
import {
  chatIdOf,
  type HandleTarget,
  isWebAppHost,
  type MessageTarget,
  parseChannelLink,
  parseHandleLink,
  parseMessageLink,
  pathOf,
  readWebUrl,
  toShareableUrl,
} from './links';

const HOME_PATHS = new Set(['/', '/m', '/m/', '/chats', '/chats/']);

/** The click on a link. It must not count as a tap on the message. */
interface LinkEvent {
  preventDefault(): void;
  stopPropagation(): void;
}

/** Opens a link: within the app, as a page in this window, or outside. */
export async function openChatLink(
  address: string,
  event: LinkEvent,
  internal?: HandleTarget | null,
  message?: MessageTarget | null,
): Promise<void> {
  event.preventDefault();
  event.stopPropagation();
  const href = toShareableUrl(address);
  const url = readWebUrl(href);
  if (!url) return;

  if (isWebAppHost(url) && HOME_PATHS.has(url.pathname)) return void emitAppEvent('chat-open-home');
  const messageTarget = message ?? parseMessageLink(href);
  if (messageTarget) return void emitAppEvent('chat-open-message', messageTarget);
  if (parseChannelLink(href)?.messageId) return void emitAppEvent('chat-open-channel-link', { url: href });
  const handleTarget = internal ?? parseHandleLink(href);
  if (handleTarget) return void emitAppEvent('chat-open-handle', { ...handleTarget });
  if (!isWebAppHost(url)) return openExternalUrl(href);
  // With the origin in front, a path that begins with "//" cannot lead to another host.
  const page = `${location.origin}${pathOf(url)}`;
  const chatId = !url.search && chatIdOf(url);
  // Loading the page anew would end a call, and in the phone shell drop files that are not sent yet.
  if (!chatId && !/^\/settings\/|\/invite\//.test(url.pathname)) return location.assign(page);
  if (!(await uncoverPanes())) return;
  if (chatId) return void emitAppEvent('chat-open-id', { chatId });
  shieldFromSecondPress();
  goToPage(page);
}
