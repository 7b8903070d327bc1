import { type CallKind, loadCalls } from '../../calls/call-store';
import { canCallChat, confirmCall, startCall } from '../../calls/start-call';
import { messageOf } from '../../core/api/api-errors';
import type { Chat } from '../../core/records/chat';
import { showInAppToast } from '../../ui/layers/in-app-toast';

/** Calls the person of the open chat after the user has confirmed the call. */
export async function beginCall(chat: Chat, kind: CallKind): Promise<void> {
  if (!canCallChat(chat)) return;
  loadCalls().catch(() => {}); // A head start for the code. The call loads it again and reports a failure.
  if (!(await confirmCall(chat.name, kind))) return;
  try {
    await startCall(chat, kind);
  } catch (error) {
    showInAppToast({ body: messageOf(error, 'Не удалось начать звонок'), tone: 'error' });
  }
}
