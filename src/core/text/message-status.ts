import { firstOf, toText } from './values';

export type MessageStatus = 'failed' | 'pending' | 'sent' | 'delivered' | 'read';

const STATUS_WORDS = new Map<string, MessageStatus>([
  ['failed', 'failed'],
  ['error', 'failed'],
  ['pending', 'pending'],
  ['queued', 'pending'],
  ['sending', 'pending'],
  ['sent', 'sent'],
  ['delivered', 'delivered'],
  ['read', 'read'],
]);

const normalizeMessageStatus = (word: unknown): MessageStatus | undefined =>
  STATUS_WORDS.get(toText(word)?.toLowerCase() ?? '');

/** The status of an own message. The service sends it as a word or as separate marks. */
export function deriveMessageStatus(record: Record<string, unknown>): MessageStatus {
  const word = normalizeMessageStatus(record.status);
  if (word === 'failed' || firstOf(record, 'failed', 'error')) return 'failed';
  if (word === 'pending' || firstOf(record, 'pending', 'queued')) return 'pending';
  if (word === 'read' || firstOf(record, 'readByPeer', 'read_by_peer', 'readAt', 'read_at')) return 'read';
  if (word === 'delivered' || firstOf(record, 'deliveredAt', 'delivered_at')) return 'delivered';
  return 'sent';
}

/** A message may fail before it is sent. After that, its status only moves forward. */
const MESSAGE_STATUS_RANK: Readonly<Record<MessageStatus, number>> = {
  failed: 0,
  pending: 0,
  sent: 1,
  delivered: 2,
  read: 3,
};

/** The later of two statuses. */
export function higherStatus(
  known: MessageStatus | undefined,
  next: MessageStatus | undefined,
): MessageStatus | undefined {
  if (!known || !next) return known ?? next;
  return MESSAGE_STATUS_RANK[known] > MESSAGE_STATUS_RANK[next] ? known : next;
}
