interface MessageId {
  id: string;
  /** Not sent yet. */
  pending?: boolean;
}

/** Ids of the service are digits. All other ids are placeholders of this device. */
export const isNumericId = (id: string | null | undefined): boolean =>
  id !== null && id !== undefined && /^\d+$/.test(id);

/** The id of the message on the service, or null if the service does not have the message yet. */
export function numericMessageId({ id, pending }: MessageId): string | null {
  return !pending && /^[1-9]\d*$/.test(id) ? id : null;
}

/** Compares two numeric ids as text, because they may be too long for an exact number. */
export function compareMessageIds(a: string, b: string): number {
  if (a.length !== b.length) return a.length - b.length;
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

export function newestMessageId(messages: readonly MessageId[]): string | null {
  let newest: string | null = null;
  for (const message of messages) {
    const id = numericMessageId(message);
    if (id !== null && (newest === null || compareMessageIds(id, newest) > 0)) newest = id;
  }
  return newest;
}

/** A new id for this installation. On insecure pages, browsers cannot create UUIDs. */
export function makeDeviceId(prefix: string): string {
  if (typeof crypto.randomUUID === 'function') return crypto.randomUUID();
  return `${prefix}-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 12)}`;
}
