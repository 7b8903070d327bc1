/** Which chat a notification with buttons leads to. */

import { decodePathPart } from '../../core/text/safe-path';
import type { InteractiveNotification, InteractiveNotificationButton } from './interactive-block';

/**
 * The chat that a press opens. `named` holds further addresses from the push. A bare id does not count as an address.
 */
export function interactiveChatId(
  { extra }: InteractiveNotification,
  action: Partial<InteractiveNotificationButton> | undefined,
  named: readonly string[] = [],
): string | null {
  const places = [...named, extra.chat_id, extra.chatId, action?.route, action?.deeplink];
  return places.map((place) => (place ? chatIdOfPlace(place) : null)).find(Boolean) ?? null;
}

/** Reads "/m/17", "/chats/17", and app links whose host is "chat". */
function chatIdOfPlace(place: string): string | null {
  const id = /(?:^|\/)(?:m|chats?)\/([^/?#]+)/i.exec(place)?.[1] ?? idOfAppAddress(place);
  return id ? decodePathPart(id) : null;
}

function idOfAppAddress(place: string): string | undefined {
  if (!URL.canParse(place)) return undefined;
  const { host, pathname } = new URL(place);
  return host === 'chat' ? pathname.replace(/^\//, '') : undefined;
}
