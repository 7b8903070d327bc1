/*
 * Turns the activity of connections into online and offline events. Each signal first updates its
 * connection, then follow compares isOnline with the users last known to be online and acts only
 * on a difference. Chat partners hear of it if the user's `lastSeenVisibility` admits them.
 */
import { every } from '../every.ts';
import { peersOf } from './peers.ts';
import { admits } from './privacy.ts';
import type { Connection } from '../realtime/hub.ts';
import type { Service } from '../service.ts';
import { isOnline } from './user-view.ts';

const SILENT_AFTER_MS = 2 * 60_000;
const CHECK_MS = 15_000;

/** Tells chat partners when a user comes online or goes offline. */
export function registerPresence(service: Service): void {
  const online = new Set<number>();

  const follow = (userId: number) => {
    const now = isOnline(service, userId);
    if (now === online.has(userId)) return;
    const user = service.users.get(userId);
    if (now) online.add(userId);
    else online.delete(userId);
    if (!user) return;
    user.lastSeenAt = new Date().toISOString();
    service.state.changed();
    const event = now ? 'presence:online' : 'presence:offline';
    const payload = now ? { userId } : { userId, lastSeenAt: user.lastSeenAt };
    for (const peer of peersOf(service, userId)) {
      if (admits(service, user, 'lastSeenVisibility', peer)) service.hub.emit(peer.id, event, payload);
    }
  };

  const report = (active: boolean) => (connection: Connection) => {
    // The connection must be updated before follow runs, which reads the state anew.
    Object.assign(connection, { active, lastPingAt: Date.now() });
    follow(connection.userId);
  };
  service.hub.on('presence:active', report(true));
  service.hub.on('presence:ping', report(true));
  service.hub.on('presence:inactive', report(false));
  service.hub.onClose((connection) => follow(connection.userId));

  every(service, CHECK_MS, () => {
    for (const connection of service.hub.all()) {
      // Catches clients that fall silent without closing. With a check every 15 seconds, they
      // become inactive about 2 to 2¼ minutes after the last ping.
      if (connection.active && connection.lastPingAt + SILENT_AFTER_MS < Date.now()) report(false)(connection);
    }
  });
}
