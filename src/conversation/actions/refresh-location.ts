import { MESSAGE_MENU } from '../../core/menu-labels';
import type { Message } from '../../core/records/message';
import { runLate } from '../../ui/layers/late';
import type { MessageAction } from './message-action';

const isRunning = ({ location }: Message): boolean =>
  location?.live === true && Boolean(location.shareId) && Date.parse(location.expiresAt ?? '') > Date.now();

/** Sends the user's present position to everybody who follows the message. */
export const refreshOwnLocation: MessageAction = {
  label: MESSAGE_MENU.refreshLocation,
  icon: 'refresh',
  isOffered: ({ message }) => message.from === 'me' && isRunning(message),
  run: ({ chat, message }) => void runLate(loadRefresh, (refresh) => refresh.refreshOwnLiveLocation(chat.id, message)),
};

/** Asks the device of the other person for its present position. */
export const refreshPeerLocation: MessageAction = {
  label: MESSAGE_MENU.refreshLocation,
  icon: 'refresh',
  isOffered: ({ message }) => message.from === 'them' && isRunning(message),
  run: ({ chat, message }) => void runLate(loadRefresh, (refresh) => refresh.requestPeerLiveLocation(chat.id, message)),
};

const loadRefresh = () => import('./location-refresh');
