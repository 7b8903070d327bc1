/*
 * Creates a bot from a name, a username and an optional description. Submitting checks the fields
 * first and then creates the bot through `createOnce`. Faults found here and refusals by the
 * service take the same way: both make the mutation fail and appear in the note. After a success
 * `onCreated` comes first, then `onOpen`.
 */
import { useMutation } from '@tanstack/react-query';
import { useState } from 'react';
import { useUnsavedForm } from '../ui/layers/covers';
import { useToastIfLeft } from '../ui/layers/refusals';
import { messageOf } from '../core/api/api-errors';
import { createOnce } from '../core/api/create-once';
import { Btn } from '../ui/controls/Btn';
import { Card, CardForm } from '../ui/controls/Card';
import { Input } from '../ui/controls/Input';
import { TextArea } from '../ui/controls/TextArea';
import { RefusalNote } from '../ui/RefusalNote';
import { type Bot, createBot, listBots } from './bots-api';
import { findBotFault, MIN_USERNAME, toBotWord } from './bot-rules';
import styles from './Bots.module.css';

interface NewBotFormProps {
  onCancel: () => void;
  onCreated: (bot: Bot) => void;
  /** Called after that with the new bot and its token, unless the user has left the form. */
  onOpen: (bot: Bot) => void;
}

export function NewBotForm({ onCancel, onCreated, onOpen }: NewBotFormProps) {
  const [name, setName] = useState('');
  const [username, setUsername] = useState('');
  const [description, setDescription] = useState('');
  // An open form shows the error in its own note; this toast is for a user who has left before the
  // answer came.
  const toastIfLeft = useToastIfLeft();
  const creation = useMutation({
    mutationFn: async () => {
      // Only the ends of name and description are trimmed here. The username needs no trimming,
      // because toBotWord has filtered it at every keystroke.
      const bot = { name: name.trim(), username, description: description.trim() };
      const fault = findBotFault(bot);
      // Throwing stops before any request and fills `creation.error`, so "abc" as username shows
      // the message about the minimum of 4 characters.
      if (fault) throw new Error(fault);
      return createOnce({
        // Not the same wish as a chat with a new bot, which the dialog for new chats creates.
        wish: ['bot account', username],
        known: null,
        // Looks in a freshly requested list, not in the cached one, for a bot that already has
        // this username. Such a bot comes from the list, so it need not carry a token.
        find: async () => (await listBots()).find((one) => one.username === username),
        create: () => createBot(bot),
      });
    },
    onSuccess: onCreated,
    onError: (error) => toastIfLeft('Не удалось создать бота', error),
  });
  useUnsavedForm(name + username + description !== '' && !creation.isPending);

  // `onOpen` is passed to `mutate`, so it is skipped once the form is unmounted. `onCreated` sits
  // on the hook and runs in either case, so the list gets the bot even if the user has left.
  return (
    <Card>
      <CardForm onSubmit={() => creation.mutate(undefined, { onSuccess: onOpen })}>
        <Input
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- the form was opened to type here
          autoFocus
          placeholder="Имя бота"
          aria-label="Имя бота"
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
        <Input
          placeholder="Username (a-z, 0-9, _) минимум 4 символа"
          aria-label="Username"
          autoCapitalize="none"
          autoComplete="off"
          spellCheck={false}
          value={username}
          rightElement={username.length >= MIN_USERNAME && <span className={styles.hint}>@{username}.b</span>}
          onChange={(event) => setUsername(toBotWord(event.target.value))}
        />
        <TextArea
          rows={2}
          className={styles.lines2}
          placeholder="Описание (необязательно)"
          aria-label="Описание"
          value={description}
          onChange={(event) => setDescription(event.target.value)}
        />
        <RefusalNote refusal={creation.error && { message: messageOf(creation.error, 'Ошибка') }} />
        <div className={styles.halves}>
          <Btn variant="secondary" size="sm" onClick={onCancel}>
            Отмена
          </Btn>
          <Btn type="submit" size="sm" disabled={creation.isPending}>
            {creation.isPending ? 'Создание…' : 'Создать'}
          </Btn>
        </div>
      </CardForm>
    </Card>
  );
}
