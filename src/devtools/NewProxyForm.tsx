import { type ChangeEvent, useState } from 'react';
import { messageOf } from '../core/api/api-errors';
import { useProxyStore } from '../core/stores/proxy-store';
import { Btn } from '../ui/controls/Btn';
import { CardForm } from '../ui/controls/Card';
import { Input } from '../ui/controls/Input';
import { useUnsavedForm } from '../ui/layers/covers';
import { RefusalNote } from '../ui/RefusalNote';

const EMPTY = { host: '', port: '', username: '', password: '' };

export function NewProxyForm() {
  const [proxy, setProxy] = useState(EMPTY);
  const [fault, setFault] = useState('');
  useUnsavedForm(Object.values(proxy).join('') !== '');
  const field = (name: keyof typeof EMPTY) => ({
    value: proxy[name],
    autoComplete: 'off',
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) => setProxy({ ...proxy, [name]: target.value }),
  });

  const handleAdd = () => {
    const found = findProxyFault(proxy);
    setFault(found ?? '');
    if (found) return;
    const { host, port, username, password } = proxy;
    try {
      useProxyStore.getState().addProxy({
        type: 'socks5',
        host: host.trim(),
        port: Number(port),
        username: username.trim(),
        password: password.trim(),
      });
      setProxy(EMPTY);
    } catch (error) {
      setFault(messageOf(error, 'Не удалось добавить прокси'));
    }
  };
  return (
    <CardForm onSubmit={handleAdd}>
      <Input placeholder="Сервер (host)" aria-label="Сервер" autoCapitalize="none" {...field('host')} />
      <Input
        placeholder="Порт"
        aria-label="Порт"
        inputMode="numeric"
        {...field('port')}
        onChange={({ target }) => setProxy({ ...proxy, port: target.value.replace(/\D/g, '') })}
      />
      <Input placeholder="Логин (необязательно)" aria-label="Логин" autoCapitalize="none" {...field('username')} />
      <Input
        placeholder="Пароль (необязательно)"
        aria-label="Пароль"
        type="password"
        {...field('password')}
        autoComplete="new-password"
      />
      <RefusalNote refusal={fault ? { message: fault } : null} />
      <Btn size="sm" type="submit">
        Добавить SOCKS5-прокси
      </Btn>
    </CardForm>
  );
}

/** The reason why a proxy cannot be added; null when it can. */
function findProxyFault({ host, port }: { host: string; port: string }): string | null {
  if (!host.trim()) return 'Укажите адрес сервера';
  const number = Number(port);
  return Number.isInteger(number) && number >= 1 && number <= 65_535 ? null : 'Некорректный порт';
}
