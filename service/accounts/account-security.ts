import { randomUUID } from 'node:crypto';
import { OneTimeCodes } from './one-time-codes.ts';
import { badRequest } from '../http/api-error.ts';
import { readText } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';

/** The word that confirms the lock of an account. Client and service must have the same one. */
const LOCK_WORD = process.env.VITE_LOCK_CONFIRMATION ?? 'LOCK_ACCOUNT';

/** Resets a forgotten passcode, and locks the account after the loss of a device. */
export function registerAccountSecurity(service: Service): void {
  const codes = new OneTimeCodes<null>('Сброс код-пароля');

  service.route('POST /security/passcode/reset/request', ({ user }) => {
    const { channel, target } = targetOf(user);
    return { hash: codes.send(user.id, target, null), target, channel };
  });

  service.route('POST /security/passcode/reset/verify', ({ user, body }) => {
    const code = readText(body.code, 20);
    if (!/^\d{4,8}$/.test(code)) throw badRequest('Введите код из сообщения');
    codes.use(user.id, readText(body.hash, 100), code);
  });

  service.route('POST /account/emergency-lock', ({ user, body }) => {
    if (readText(body.confirm, 50) !== LOCK_WORD) throw badRequest('Неверное слово подтверждения');
    user.bans = [
      {
        typeLabel: 'Экстренная блокировка',
        reasonLabel: 'По просьбе владельца аккаунта',
        details: `Чтобы вернуть доступ, напишите в поддержку. Номер обращения: ${randomUUID().slice(0, 8)}`,
      },
    ];
    for (const { id } of service.sessions.ofUser(user.id)) service.hub.endSession(id);
  });
}

/** The address or number that receives the code, mostly hidden. */
function targetOf({ phone, email, login }: UserRow): { channel: string; target: string } {
  if (phone)
    return { channel: 'sms', target: phone.replace(/\d(?=(?:\D*\d){2})/g, (digit, at) => (at < 3 ? digit : '•')) };
  if (email) return { channel: 'email', target: email.replace(/^(.).*(?=@)/, '$1•••') };
  return { channel: 'app', target: `@${login}` };
}
