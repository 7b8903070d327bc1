import type { Service } from '../service.ts';
import { pushWishesOf } from './push-wishes.ts';
import { type Push, sendPush } from './send-push.ts';

interface RingingCall {
  callId: string;
  chatId: number;
  kind: string;
  caller: { userId: number };
  callee: { userId: number };
  expiresAt: number;
}

/** Rings on devices where the app is closed or in the background. If the app is in front, it rings by itself. */
export function pushCall(service: Service, call: RingingCall): void {
  const { callId, kind, expiresAt } = call;
  push(service, call, {
    data: { type: 'incoming_call', notificationId: `call:${callId}`, callId },
    notification: { body: kind === 'video' ? 'Входящий видеозвонок' : 'Входящий звонок' },
    // A device that comes back later must not ring any more.
    lifetimeS: Math.ceil((expiresAt - Date.now()) / 1000),
  });
}

/** Replaces the notification of the ringing call. */
export function pushMissedCall(service: Service, call: RingingCall): void {
  const data = { type: 'call_missed', notificationId: `call-missed:${call.callId}` };
  push(service, call, { data, notification: { body: 'Пропущенный звонок' } });
}

function push(service: Service, { chatId, caller, callee }: RingingCall, { data, notification, ...rest }: Push): void {
  const [from, to] = [caller, callee].map(({ userId }) => service.users.get(userId));
  if (!from || !to) return;
  const { wantsQuiet, wantsSound, wantsOn } = pushWishesOf(to);
  if (wantsQuiet || service.hub.connectionsOf(to.id).some(({ active }) => active)) return;
  const { id, username } = from;
  const known = { chatId: String(chatId), senderId: String(id), senderName: username, silent: !wantsSound };
  const shown = { ...notification, title: username };
  void sendPush(service, to.id, { ...rest, data: { ...data, ...known }, notification: shown }, wantsOn);
}
