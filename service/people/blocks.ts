/*
 * Keeps one row per direction under the key `blocker:blocked`. If 5 blocks 9, the row is `5:9` and
 * `9:5` stays free, so the order of ids matters to hasBlocked but not to isBlockedBetween.
 */
import type { Service } from '../service.ts';

const blocks = (service: Service) => service.state.table<string, string>('blocks');

/** Whether the user has blocked the other one. */
export const hasBlocked = (service: Service, userId: number, otherId: number) =>
  blocks(service).has(`${userId}:${otherId}`);

export const isBlockedBetween = (service: Service, one: number, other: number) =>
  hasBlocked(service, one, other) || hasBlocked(service, other, one);

export function setBlocked(service: Service, userId: number, otherId: number, blocked: boolean): void {
  if (blocked) blocks(service).set(`${userId}:${otherId}`, new Date().toISOString());
  else blocks(service).delete(`${userId}:${otherId}`);
}
