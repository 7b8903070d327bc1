import { randomBytes, randomUUID } from 'node:crypto';
import { pushMissedCall } from '../notifications/call-pushes.ts';
import type { Connection } from '../realtime/hub.ts';
import type { Service } from '../service.ts';

const RING_MS = 45_000;
/** The caller's device ends the ringing. This delay is for callers that have disappeared. */
const RING_GRACE_MS = 2000;
/** How long a call continues after a side has lost its connection. */
const AWAY_MS = 18_000;

/** One of the two participants of a call, with the active device. */
export interface CallSide {
  userId: number;
  /** Missing until the called user has answered, and while the device is reconnecting. */
  connectionId?: string;
  resumeToken: string;
  awayTimer?: NodeJS.Timeout;
  isConnected?: boolean;
  /** The other side answered while this one was disconnected. */
  missedAnswer?: boolean;
}

export interface LiveCall {
  callId: string;
  clientCallId: string;
  chatId: number;
  kind: 'audio' | 'video';
  caller: CallSide;
  callee: CallSide;
  isAnswered: boolean;
  expiresAt: number;
  connectedAt?: number;
  ringTimer: NodeJS.Timeout;
}

type NewCall = Pick<LiveCall, 'clientCallId' | 'chatId' | 'kind'> & { calleeId: number };

/** The current calls. They exist only in memory, like the connections that they need. */
export class LiveCalls {
  private readonly calls = new Map<string, LiveCall>();

  constructor(private readonly service: Service) {
    service.hub.onClose((connection) => this.handleLoss(connection));
    service.app.addHook('onClose', async () => {
      for (const call of this.calls.values()) this.remove(call);
    });
  }

  begin(connection: Connection, { calleeId, ...details }: NewCall): LiveCall {
    const call: LiveCall = {
      ...details,
      callId: randomUUID(),
      caller: { userId: connection.userId, connectionId: connection.id, resumeToken: makeToken() },
      callee: { userId: calleeId, resumeToken: makeToken() },
      isAnswered: false,
      expiresAt: Date.now() + RING_MS,
      ringTimer: setTimeout(() => this.expire(call), RING_MS + RING_GRACE_MS).unref(),
    };
    this.calls.set(call.callId, call);
    return call;
  }

  /** The call, if the user takes part in it. */
  find(callId: unknown, userId: number): LiveCall | undefined {
    const call = typeof callId === 'string' ? this.calls.get(callId) : undefined;
    return call && (call.caller.userId === userId || call.callee.userId === userId) ? call : undefined;
  }

  /** A call that is ringing for the user: the one with this id, or any call without an id. */
  ringingFor(userId: number, callId: unknown): LiveCall | undefined {
    return [...this.calls.values()].find(
      (call) => !call.isAnswered && call.callee.userId === userId && (!callId || call.callId === callId),
    );
  }

  answer(call: LiveCall, connection: Connection): void {
    clearTimeout(call.ringTimer);
    call.isAnswered = true;
    call.callee.connectionId = connection.id;
    call.caller.missedAnswer = !this.tell(call.caller, 'call:accepted', answerOf(call));
    this.tellOtherDevices(call.callee, 'call:answered-elsewhere', { callId: call.callId });
  }

  resume(call: LiveCall, side: CallSide, connection: Connection): void {
    clearTimeout(side.awayTimer);
    side.connectionId = connection.id;
    this.tell(otherSide(call, side), 'call:resumed', { callId: call.callId });
    if (side.missedAnswer) this.tell(side, 'call:accepted', answerOf(call));
    side.missedAnswer = false;
  }

  /** Notes that this side is connected. When both sides are, their clocks start. */
  connect(call: LiveCall, side: CallSide): number {
    side.isConnected = true;
    call.connectedAt ??= Date.now();
    const { callId, connectedAt } = call;
    if (call.caller.isConnected && call.callee.isConnected) {
      for (const one of [call.caller, call.callee]) this.tell(one, 'call:connected', { callId, connectedAt });
    }
    return connectedAt;
  }

  /** Ends a call that `side` has left, and tells all other devices that know the call. */
  end(call: LiveCall, side: CallSide, event: 'call:ended' | 'call:rejected', reason: string): void {
    const { callId, clientCallId, caller, callee, isAnswered } = call;
    this.remove(call);
    const told = { callId, clientCallId, reason };
    if (side === callee) {
      this.tell(caller, event, told);
      // Once the call is answered, the others no longer know it. This device may just be taking it over to a new connection.
      if (!isAnswered) this.tellOtherDevices(callee, 'call:ended', { ...told, reason: 'ended' });
      return;
    }
    const wasMissed = !isAnswered && reason !== 'cancelled';
    if (isAnswered) {
      this.tell(callee, event, told);
      return;
    }
    this.service.hub.emit(callee.userId, event, { ...told, reason: wasMissed ? 'missed' : reason });
    pushMissedCall(this.service, call);
  }

  /** Sends an event to the active device of a side. Returns false if there is none. */
  tell(side: CallSide, event: string, payload: object): boolean {
    const connection = this.service.hub.connection(side.connectionId);
    connection?.socket.emit(event, payload);
    return connection !== undefined;
  }

  private tellOtherDevices({ userId, connectionId }: CallSide, event: string, payload: object): void {
    for (const { id, socket } of this.service.hub.connectionsOf(userId)) {
      if (id !== connectionId) socket.emit(event, payload);
    }
  }

  private expire(call: LiveCall): void {
    const { callId, clientCallId, caller } = call;
    this.end(call, caller, 'call:ended', 'timeout');
    this.tell(caller, 'call:ended', { callId, clientCallId, reason: 'timeout' });
  }

  private handleLoss({ id, userId, sessionId }: Connection): void {
    for (const call of this.calls.values()) {
      const side = [call.caller, call.callee].find(({ connectionId }) => connectionId === id);
      if (!side) continue;
      side.connectionId = undefined;
      const mayReturn = this.service.sessions.ofUser(userId).some((session) => session.id === sessionId);
      if (!mayReturn) {
        this.end(call, side, 'call:ended', 'ended');
        continue;
      }
      this.tell(otherSide(call, side), 'call:reconnecting', { callId: call.callId });
      side.awayTimer = setTimeout(() => this.end(call, side, 'call:ended', 'connection-failed'), AWAY_MS).unref();
    }
  }

  private remove(call: LiveCall): void {
    this.calls.delete(call.callId);
    for (const timer of [call.ringTimer, call.caller.awayTimer, call.callee.awayTimer]) clearTimeout(timer);
  }
}

export const otherSide = ({ caller, callee }: LiveCall, side: CallSide): CallSide =>
  side === caller ? callee : caller;

const answerOf = ({ callId, clientCallId }: LiveCall) => ({ callId, clientCallId });

const makeToken = (): string => randomBytes(24).toString('base64url');
