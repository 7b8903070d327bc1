/** Converts the public keys of push senders between the forms that browsers accept and return. */

import { base64ToBytes, bytesToBase64 } from '../../platform/browser/base64';

/** Whether a key has the length of a public key in base64url. Private keys and keys of other kinds are shorter. */
export const isValidVapidKey = (key: string): boolean => /^[\w-]{80,120}$/.test(key.trim());

export function vapidKeyBytes(key: string): Uint8Array<ArrayBuffer> {
  const text = key.trim().replaceAll('-', '+').replaceAll('_', '/');
  return base64ToBytes(text.padEnd(Math.ceil(text.length / 4) * 4, '='));
}

/** The key that a subscription was made with. */
export function subscribedKey({ options }: PushSubscription): string {
  const bytes = options.applicationServerKey;
  if (!bytes) return '';
  return bytesToBase64(new Uint8Array(bytes)).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '');
}
