import { generateVAPIDKeys } from 'web-push';
import type { Service } from '../service.ts';

interface VapidKeys {
  publicKey: string;
  privateKey: string;
}

/** The keys for signing pushes. They are stored, because with new keys all browsers would have to register again. */
export function vapidKeys(service: Service): VapidKeys {
  const { WEB_PUSH_VAPID_PUBLIC_KEY: publicKey, WEB_PUSH_VAPID_PRIVATE_KEY: privateKey } = process.env;
  if (publicKey && privateKey) return { publicKey, privateKey };
  const table = service.state.table<string, VapidKeys>('vapidKeys');
  const known = table.get('own');
  if (known) return known;
  const made = generateVAPIDKeys();
  table.set('own', made);
  service.state.changed();
  return made;
}
