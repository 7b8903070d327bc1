import { ApiError, badRequest } from '../http/api-error.ts';
import type { Service } from '../service.ts';
import { isOfficialLogin } from './official-accounts.ts';

export interface HandleOwner {
  kind: 'user' | 'chat' | 'bot';
  id: number;
}

/** Users may write a handle in any case and with "@". */
export const normalizeHandle = (handle: string) => handle.trim().replace(/^@/, '').toLowerCase();

/** The owner of a handle. Users, groups, channels and bots share the same handles. */
export function findHandleOwner(service: Service, handle: string): HandleOwner | undefined {
  const login = normalizeHandle(handle);
  if (!login) return undefined;
  const tables = [
    ['user', service.users, 'login'],
    ['chat', service.state.table<number, object>('chats'), 'login'],
    ['bot', service.state.table<number, object>('bots'), 'username'],
  ] as const;
  for (const [kind, table, field] of tables) {
    for (const [id, row] of table) if ((row as Record<string, unknown>)[field] === login) return { kind, id };
  }
  return undefined;
}

/** Checks a new handle and returns it in its stored form. `present` may keep its own handle. */
export function claimHandle(service: Service, wanted: string, present?: HandleOwner): string {
  const login = normalizeHandle(wanted);
  if (!/^[a-z0-9_.]{4,32}$/.test(login))
    throw badRequest('Логин: от 4 до 32 знаков — латинские буквы, цифры, «_» и «.»');
  // In an address, digits are the number of a chat.
  if (/^\d+$/.test(login)) throw badRequest('Логин не может состоять из одних цифр');
  const owner = findHandleOwner(service, login);
  if (owner && present && owner.kind === present.kind && owner.id === present.id) return login;
  if (owner || isOfficialLogin(login)) throw new ApiError(409, 'Этот логин уже занят');
  return login;
}
