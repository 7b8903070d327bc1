import type { Service } from '../service.ts';

const contacts = (service: Service) => service.state.table<string, string>('contacts');

/**
 * A person's contacts are the people they have written to themselves. Being written to is not enough:
 * a stranger would see what is meant for contacts by sending one message.
 */
export const isContact = (service: Service, ownerId: number, otherId: number) =>
  contacts(service).has(`${ownerId}:${otherId}`);

/** Call when somebody writes to another person in a private or secret chat. */
export function rememberContact(service: Service, ownerId: number, otherId: number): void {
  const key = `${ownerId}:${otherId}`;
  if (!contacts(service).has(key)) contacts(service).set(key, new Date().toISOString());
}
