import { ApiError, badRequest } from '../http/api-error.ts';
import type { Service } from '../service.ts';
import { isOfficialLogin } from './official-accounts.ts';

export interface HandleOwner {
  kind: 'user' | 'chat' | 'bot';
  id: number;
}

/** As people write them: any case, perhaps with "@" in front. */
export const normalizeHandle = (handle: string) => handle.trim().replace(/^@/, '').toLowerCase();

/** Whoever has a handle; people, groups, channels and bots share one name space. */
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

/** Checks a wanted handle and returns it as it is stored; `present` may keep what it has. */
export function claimHandle(service: Service, wanted: string, present?: HandleOwner): string {
  const login = normalizeHandle(wanted);
  if (!/^[a-z0-9_.]{4,32}$/.test(login)) throw badRequest('Имя: от 4 до 32 знаков — латинские буквы, цифры, «_» и «.»');
  const owner = findHandleOwner(service, login);
  if (owner && present && owner.kind === present.kind && owner.id === present.id) return login;
  if (owner || isOfficialLogin(login)) throw new ApiError(409, 'Это имя уже занято');
  return login;
}
