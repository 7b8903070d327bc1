import { type CallKind } from '../../calls/call-store';
import { canCallChat, confirmCall, loadCalls, startCall } from '../../calls/start-call';
import { messageOf } from '../../core/api/api-errors';
import type { Chat } from '../../core/records/chat';
import { showInAppToast } from '../../ui/layers/in-app-toast';

/** Calls the person of the open chat, once the user has said that they mean it. */
export async function beginCall(chat: Chat, kind: CallKind): Promise<void> {
  if (!canCallChat(chat)) return;
  loadCalls().catch(() => {}); // The call asks for it again, and tells.
  if (!(await confirmCall(chat.name, kind))) return;
  try {
    await startCall(chat, kind);
  } catch (error) {
    showInAppToast({ body: messageOf(error, 'Не удалось начать звонок'), tone: 'error' });
  }
}
