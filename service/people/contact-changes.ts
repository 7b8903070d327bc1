import { join } from 'node:path';
import { OneTimeCodes } from '../accounts/one-time-codes.ts';
import { ApiError, badRequest } from '../http/api-error.ts';
import { announceUser } from './announce-user.ts';
import { withForm } from '../http/form.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';

interface Contact {
  /** The path of the call, and the field with the new value. */
  path: string;
  field: string;
  key: 'email' | 'additionalEmail' | 'phone';
  /** The value in its stored form. Undefined if it is invalid. */
  read: (value: string) => string | undefined;
}

const readEmail = (value: string) => (/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(value) ? value.toLowerCase() : undefined);
const readPhone = (value: string) => {
  const digits = value.replace(/[\s()-]/g, '').replace(/^8(?=\d{10}$)/, '+7');
  return /^\+?\d{10,15}$/.test(digits) ? `+${digits.replace('+', '')}` : undefined;
};

const CONTACTS: Contact[] = [
  { path: 'email', field: 'email', key: 'email', read: readEmail },
  { path: 'additionalEmail', field: 'additional_email', key: 'additionalEmail', read: readEmail },
  { path: 'phone', field: 'phone', key: 'phone', read: readPhone },
];

/** New phone numbers and addresses become valid when their owner enters the code that was sent there. */
export function registerContactChanges(service: Service): void {
  const codes = new OneTimeCodes<{ key: Contact['key']; value: string }>('Новый контакт');

  const isTaken = (user: UserRow, key: Contact['key'], value: string) =>
    [...service.users.values()].some((other) => other.id !== user.id && other[key] === value);

  const store = (user: UserRow, key: Contact['key'], value: string | undefined) => {
    user[key] = value;
    // Others see only the phone number. They read it anew, each as far as they may.
    if (key === 'phone') announceUser(service, user);
    return { ok: true };
  };

  for (const { path, field, key, read } of CONTACTS) {
    service.route(
      `POST /edit/${path}`,
      ({ user, request }) =>
        withForm(request, join(service.filesDir, 'forms'), ({ fields }) => {
          if (fields.hash) {
            const change = codes.use(user.id, fields.hash, fields.code?.trim() ?? '');
            if (change.key !== key) throw badRequest('Этот код для другого контакта');
            return store(user, key, change.value);
          }
          const text = fields[field]?.trim() ?? '';
          if (!text) return store(user, key, undefined);
          const value = read(text);
          if (!value) throw badRequest(key === 'phone' ? 'Проверьте номер телефона' : 'Проверьте адрес почты');
          if (key !== 'additionalEmail' && isTaken(user, key, value))
            throw new ApiError(409, key === 'phone' ? 'Этот номер уже занят' : 'Этот адрес уже занят');
          return { confirmation_required: true, hash: codes.send(user.id, value, { key, value }) };
        }),
      { base: 'profile' },
    );
  }
}
