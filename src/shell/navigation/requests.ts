/** Handles events in which other parts of the app ask to open something. */

import { type AppEventName, type AppEvents, emitAppEvent, onAppEvent } from '../../core/events';
import { findChat } from '../../core/stores/chat-store';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isNumericId } from '../../core/text/ids';
import { hasSettingsPage } from '../../settings/settings-pages';
import { uncoverPanes } from '../../ui/layers/uncover-panes';
import { hasScreen } from '../screens';
import { handleLink } from './handle-link';
import { backFromChat, closeChat, followReplacedChat, openChat } from './open-chat';
import { openHandle } from './open-handle';
import { openMessage } from './open-message';
import { openChatWith } from './open-person';
import { openUserProfile } from './open-profile';
import { switchRoute } from './routes';
import { closeSettingsSection, openSettings } from './settings-section';

type Handlers = { [Name in AppEventName]?: (detail: AppEvents[Name]) => void };

const HANDLERS: Handlers = {
  'chat-open-id': ({ chatId }) => chatId && openChat(String(chatId)),
  'chat-replaced': ({ placeholderId, chatId }) => followReplacedChat(placeholderId, chatId),
  'chat-open-message': ({ chatId, messageId }) => void openMessage(String(chatId), String(messageId)),
  'chat-open-handle': (request) => void openHandle(request),
  'chat-open-user': ({ userId }) => userId && openUser(String(userId)),
  'chat-open-profile': ({ userId }) => userId && openUserProfile(String(userId)),
  'chat-open-home': () => {
    backFromChat();
    switchRoute('chats');
  },
  'chat-open-section': ({ section }) => openSection(section),
  'chat-close-settings-detail': closeSettingsSection,
  'chat-notif-click': (notice) => void openNotifiedMessage(notice),
  'chat-open-channel-link': ({ url }) => void (url && handleLink(url)),
};

/** Opens the screens that other parts of the app ask for. Returns a function that stops this. */
export function watchOpenRequests(): () => void {
  const stops = Object.entries(HANDLERS).map(([name, handler]) =>
    onAppEvent(name as AppEventName, handler as (detail: unknown) => void),
  );
  return () => {
    for (const stop of stops) stop();
  };
}

async function openNotifiedMessage({ chatId, messageId, parentMessageId }: AppEvents['chat-notif-click']) {
  if (!chatId) return;
  window.focus();
  if (!(await uncoverPanes())) return;
  // The group may show only another topic. In other chats, the newest message is at the end.
  if (messageId && isNumericId(messageId) && findChat(chatId)?.kind === 'group') return openMessage(chatId, messageId);
  openChat(chatId, { commentPostId: parentMessageId });
  // If the chat was already open, only these events lead to the new message.
  if (parentMessageId) emitAppEvent('chat-open-comments', { chatId, messageId: parentMessageId });
  else emitAppEvent('chat-show-newest', { chatId });
}

function openUser(userId: string): void {
  if (userId === getSignedInUserId()) openUserProfile(userId);
  else openChatWith(userId);
}

function openSection(section?: string): void {
  if (!hasScreen('settings') || (section && !hasSettingsPage(section))) return;
  closeChat();
  openSettings(section);
}
