import { copyMessageLink, copyPostLink } from './copy-link';
import { copyText } from './copy-text';
import { deleteAction } from './delete';
import { download, downloadRound, downloadVoice } from './download';
import { edit } from './edit';
import { forward } from './forward';
import { addToImportant } from './add-to-important';
import type { MessageAction } from './message-action';
import { openRound } from './open-round';
import { pin } from './pin';
import { quote } from './quote';
import { refreshOwnLocation, refreshPeerLocation } from './refresh-location';
import { reply } from './reply';
import { saveAsNote } from './save-as-note';
import { select } from './select';
import { sendToIndex } from './send-to-index';
import { setStatus } from './set-status';
import { showAudience } from './show-audience';

/**
 * All actions for a message, in the order of its menu. The buttons beside a message and below a selection keep this
 * order too. A 'divider' separates groups of the menu.
 */
export const MESSAGE_ACTIONS: readonly (MessageAction | 'divider')[] = [
  reply,
  edit,
  pin,
  setStatus,
  copyText,
  select,
  'divider',
  quote,
  forward,
  refreshOwnLocation,
  copyMessageLink,
  refreshPeerLocation,
  openRound,
  downloadRound,
  downloadVoice,
  download,
  saveAsNote,
  sendToIndex,
  'divider',
  addToImportant,
  copyPostLink,
  showAudience,
  deleteAction,
];

/** The action of swiping a message aside. */
export const SWIPE_ACTION = reply;
