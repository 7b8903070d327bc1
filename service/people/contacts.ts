import type { Service } from '../service.ts';

const contacts = (service: Service) => service.state.table<string, string>('contacts');

/**
 * The contacts of a user are the people whom the user has written to. Receiving a message is not enough: a stranger
 * could otherwise send one message and see details that are only for contacts.
 */
export const isContact = (service: Service, ownerId: number, otherId: number) =>
  contacts(service).has(`${ownerId}:${otherId}`);

/** To be called when a user writes to another one in a private or secret chat. */
export function rememberContact(service: Service, ownerId: number, otherId: number): void {
  const key = `${ownerId}:${otherId}`;
  if (!contacts(service).has(key)) contacts(service).set(key, new Date().toISOString());
}
