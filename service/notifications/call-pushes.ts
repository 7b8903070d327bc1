import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { pushWishesOf } from './push-wishes.ts';
import { sendPush } from './send-push.ts';

interface RingingCall {
  callId: string;
  chatId: number;
  kind: string;
}

/** Rings on devices where the app is closed or in the back; in front of the user it rings by itself. */
export function pushCall(
  service: Service,
  callee: UserRow,
  caller: UserRow,
  { callId, chatId, kind }: RingingCall,
): void {
  const { wantsQuiet, wantsSound, wantsOn } = pushWishesOf(callee);
  if (wantsQuiet || service.hub.connectionsOf(callee.id).some(({ active }) => active)) return;
  const data = {
    type: 'incoming_call',
    notificationId: `call:${callId}`,
    callId,
    chatId: String(chatId),
    senderId: String(caller.id),
    senderName: caller.username,
    silent: !wantsSound,
  };
  const body = kind === 'video' ? 'Входящий видеозвонок' : 'Входящий звонок';
  void sendPush(service, callee.id, { data, notification: { title: caller.username, body } }, wantsOn);
}
