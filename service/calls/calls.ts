/*
 * Connects the socket events of a call to `LiveCalls`, which holds the state and timers. Each
 * event passes through `on`, which turns refusals into answers, and all but `call:initiate` and
 * `call:state` also through `onSide`, which finds the call and the sender's side. A call starts
 * with `call:initiate`, becomes answered with `call:accept`, and only then are offers, candidates
 * and media states relayed. A side that loses its connection returns with `call:resume` and its
 * own token.
 */
import { timingSafeEqual } from 'node:crypto';
import { isBetweenTwo, requireMember } from '../chats/access.ts';
import { ApiError, forbidden, notFound } from '../http/api-error.ts';
import { isRecord, readText } from '../http/read.ts';
import { isBlockedBetween } from '../people/blocks.ts';
import { admits } from '../people/privacy.ts';
import { personFor } from '../people/user-view.ts';
import type { Connection } from '../realtime/hub.ts';
import { pushCall } from '../notifications/call-pushes.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { iceServersOf } from './ice-servers.ts';
import { type CallSide, type LiveCall, LiveCalls, otherSide } from './live-calls.ts';

type Payload = Record<string, unknown>;
type Handler = (connection: Connection, payload: Payload) => object | void;
type SideHandler = (call: LiveCall, side: CallSide, payload: Payload, connection: Connection) => object | void;

/** These events are passed to the other side unchanged and in order. */
const RELAYED: Record<string, string[]> = {
  'call:offer': ['description'],
  'call:answer': ['description'],
  'call:ice-candidate': ['candidate'],
  'call:media-state': ['microphoneEnabled', 'cameraEnabled'],
};

/** Calls between two users. The service passes on messages; sound and picture go directly between clients. */
export function registerCalls(service: Service): void {
  const calls = new LiveCalls(service);
  const servers = iceServersOf();
  // Undefined instead of an empty list, so that the key disappears from the JSON sent to clients.
  // The route below still answers with the empty list.
  const iceServers = servers.length > 0 ? servers : undefined;

  service.route('GET /calls/ice-servers', () => ({ iceServers: servers }));

  /** Answers with the result of the handler, or with its refusal. */
  const on = (event: string, handler: Handler) =>
    service.hub.on(event, (connection, payload, reply) => {
      try {
        const answer = handler(connection, isRecord(payload) ? payload : {});
        // Handlers that return nothing are answered with just `ok: true`. A client that asked for
        // no acknowledgement gets no answer, not even a refusal.
        reply?.({ ok: true, ...answer });
      } catch (error) {
        // Only deliberate refusals become answers. Other errors go on to the hub.
        if (!(error instanceof ApiError)) throw error;
        reply?.({ ok: false, statusCode: error.status, message: error.message });
      }
    });

  /** Like `on`, for events that only the active device of a participant may send. */
  const onSide = (event: string, handler: SideHandler) =>
    on(event, (connection, payload) => {
      const call = calls.find(payload.callId, connection.userId);
      if (!call) throw notFound('Звонок уже завершён');
      // `find` has already checked that the user takes part, so whoever is not the caller is the
      // called user.
      const side = call.caller.userId === connection.userId ? call.caller : call.callee;
      // Without an active device, any device of the user may act. That is how each ringing device
      // can accept or refuse, and how a new connection can step in after a loss.
      const isOther = side.connectionId !== undefined && side.connectionId !== connection.id;
      // After a lost connection, older events may arrive before the device has resumed the call.
      if (isOther && event !== 'call:resume') throw new ApiError(409, 'Звонок принят на другом устройстве');
      return handler(call, side, payload, connection);
    });

  on('call:initiate', (connection, payload) => {
    const user = requireUser(service, connection);
    const kind = payload.kind === 'video' ? 'video' : 'audio';
    // Membership is checked first, so a stranger to a private chat gets a 404 and learns nothing
    // about its members.
    const { chat } = requireMember(service, user, payload.chatId);
    const callee = requireCallee(service, user, chat.id, kind);
    const clientCallId = readText(payload.clientCallId, 100);
    const call = calls.begin(connection, { clientCallId, chatId: chat.id, kind, calleeId: callee.id });
    const { callId, expiresAt, caller } = call;
    // Runs after the answer, because the caller does not know the id of the call before.
    queueMicrotask(() => {
      // Goes to the user id, so all devices ring, while `tell` reaches only the device that
      // started the call.
      service.hub.emit(callee.id, 'call:incoming', recordOf(call, callee));
      pushCall(service, call);
      calls.tell(caller, 'call:ringing', { callId, expiresAt });
    });
    return { callId, iceServers, resumeToken: caller.resumeToken, expiresAt };
  });

  on('call:state', (connection, { callId }) => {
    const user = requireUser(service, connection);
    const call = calls.ringingFor(user.id, callId);
    return { call: call ? recordOf(call, user) : null };
  });

  onSide('call:accept', (call, side, _payload, connection) => {
    if (side === call.caller) throw forbidden('Это ваш звонок');
    // A repeated accept returns the same token without announcing the answer again.
    if (!call.isAnswered) calls.answer(call, connection);
    return { resumeToken: side.resumeToken, iceServers };
  });

  onSide('call:reject', (call, side, { reason }, connection) => {
    if (side === call.caller) return;
    // Marks the refusing device as the active one, so that `end` leaves it out when it tells the
    // others to stop ringing.
    side.connectionId = connection.id;
    calls.end(call, side, 'call:rejected', readText(reason, 40) || 'declined');
  });
  onSide('call:cancel', (call, side) => calls.end(call, side, 'call:ended', 'cancelled'));
  // The reason is not always passed on as sent: if the caller ends an unanswered call, the called
  // user sees 'missed' unless the reason is 'cancelled'.
  onSide('call:end', (call, side, { reason }) => calls.end(call, side, 'call:ended', readText(reason, 40) || 'ended'));

  // The first report sets the time and later ones return it. If the sides report at 1000 and 1300,
  // both get 1000.
  onSide('call:connected', (call, side) => ({ connectedAt: calls.connect(call, side) }));

  onSide('call:resume', (call, side, { resumeToken }, connection) => {
    // Being logged in as the same user is not enough. Each side has its own token, handed out only
    // in the answers to `call:initiate` and `call:accept`, so other devices cannot take over the
    // call.
    if (!isSame(side.resumeToken, readText(resumeToken, 100))) throw forbidden('Этот звонок начат не здесь');
    calls.resume(call, side, connection);
  });

  for (const [event, fields] of Object.entries(RELAYED)) {
    onSide(event, (call, side, payload) => {
      // Copies only the listed fields, so extra keys in the payload never reach the other side.
      const known = Object.fromEntries(fields.map((field) => [field, payload[field]]));
      // Nothing is stored for later: before the answer, or while the other side has no active
      // device, the message is dropped.
      if (call.isAnswered) calls.tell(otherSide(call, side), event, { callId: call.callId, ...known });
    });
  }

  /** The call as the called user sees it. */
  const recordOf = ({ callId, clientCallId, chatId, kind, caller, expiresAt }: LiveCall, callee: UserRow) => {
    const peer = service.users.get(caller.userId);
    return {
      callId,
      clientCallId,
      chatId,
      kind,
      status: 'ringing',
      calleeId: callee.id,
      peer: peer && nameOf(service, callee, peer),
      expiresAt,
      iceServers,
    };
  };
}

function nameOf(service: Service, viewer: UserRow, user: UserRow) {
  const { id, username, avatar } = personFor(service, viewer, user);
  return { id, name: username, avatar };
}

function requireUser(service: Service, { userId }: Connection): UserRow {
  const user = service.users.get(userId);
  // An empty list of bans does not block. Only starting a call and asking for its state come
  // through here.
  if (!user || user.bans?.length) throw forbidden('Звонки недоступны для этого аккаунта');
  return user;
}

/** The other member of a chat. Throws if this user may not call them. */
function requireCallee(service: Service, user: UserRow, chatId: number, kind: LiveCall['kind']): UserRow {
  const chat = service.chats.chat(chatId);
  if (!chat || !isBetweenTwo(chat)) throw forbidden('Звонить можно только в личных чатах');
  const other = service.chats.membersOf(chatId).find(({ userId }) => userId !== user.id);
  const callee = service.users.get(other?.userId ?? 0);
  if (!callee) throw notFound('Собеседник удалил свой аккаунт');
  if (isBlockedBetween(service, user.id, callee.id)) throw forbidden('Вы не можете позвонить этому человеку');
  // Audio and video have separate privacy settings, so a person may admit one and refuse the
  // other.
  const choice = kind === 'video' ? 'videoCallsVisibility' : 'callsVisibility';
  if (!admits(service, callee, choice, user)) throw forbidden('Этот человек ограничил, кто может ему звонить');
  return callee;
}

function isSame(known: string, given: string): boolean {
  const [one, other] = [Buffer.from(known), Buffer.from(given)];
  // `timingSafeEqual` throws if the lengths differ, so they are compared first, in bytes. Its
  // running time does not show how much of the token matched.
  return one.length === other.length && timingSafeEqual(one, other);
}
