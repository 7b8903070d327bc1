import { useMutation, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { toastRefusal } from '../chats/refusals';
import { ownKey, queryClient } from '../core/api/query-client';
import type { BotCommand } from '../core/records/chat';
import { Btn } from '../ui/controls/Btn';
import { Card, CardForm } from '../ui/controls/Card';
import { IconBtn } from '../ui/controls/IconBtn';
import { Input } from '../ui/controls/Input';
import { QueryNotice } from '../ui/controls/Notice';
import { confirmAction } from '../ui/layers/confirm-action';
import { toBotWord, withCommand } from './bot-rules';
import { getBotCommands, setBotCommands } from './bots-api';
import styles from './Bots.module.css';

const NOTHING: BotCommand = { command: '', description: '' };

/** Edits the commands that the bot's chat offers. Changes apply when they are saved. */
export function BotCommandsCard({ username }: { username: string }) {
  const queryKey = ownKey('bot-commands', username);
  const stored = useQuery({ queryKey, queryFn: ({ signal }) => getBotCommands(username, signal), staleTime: 0 });
  const [changed, setChanged] = useState<BotCommand[] | null>(null);
  const [added, setAdded] = useState(NOTHING);
  const saving = useMutation({
    mutationFn: (commands: BotCommand[]) => setBotCommands(username, commands),
    onSuccess: (saved) => {
      queryClient.setQueryData(queryKey, saved);
      setChanged(null);
      setAdded(NOTHING);
    },
    onError: (error) => toastRefusal('Не удалось сохранить команды', error),
  });

  const commands = changed ?? stored.data;
  if (!commands) {
    return (
      <Card>
        <QueryNotice query={stored} failure="Не удалось загрузить команды" />
      </Card>
    );
  }

  const handleAdd = () => {
    if (!added.command) return;
    setChanged(withCommand(commands, added));
    setAdded(NOTHING);
  };
  const handleRemove = async (command: string) => {
    if (!(await confirmAction('Удалить команду бота из списка?'))) return;
    setChanged((known) => (known ?? commands).filter((entry) => entry.command !== command));
  };
  return (
    <Card>
      {commands.length > 0 && (
        <ul className={styles.commands}>
          {commands.map(({ command, description }) => (
            <li key={command}>
              <code>/{command}</code>
              <span>{description}</span>
              <IconBtn
                icon="trash"
                title="Удалить"
                size={18}
                disabled={saving.isPending}
                onClick={() => void handleRemove(command)}
              />
            </li>
          ))}
        </ul>
      )}
      <CardForm onSubmit={handleAdd}>
        <div className={styles.newCommand}>
          <Input
            placeholder="команда"
            aria-label="Команда"
            autoCapitalize="none"
            autoComplete="off"
            spellCheck={false}
            disabled={saving.isPending}
            value={added.command}
            onChange={(event) => setAdded({ ...added, command: toBotWord(event.target.value) })}
          />
          <Input
            placeholder="описание"
            aria-label="Описание команды"
            disabled={saving.isPending}
            value={added.description}
            onChange={(event) => setAdded({ ...added, description: event.target.value })}
          />
          <Btn
            type="submit"
            size="sm"
            variant="soft"
            icon="plus"
            aria-label="Добавить команду"
            disabled={saving.isPending}
          />
        </div>
        <Btn size="sm" disabled={saving.isPending} onClick={() => saving.mutate(withCommand(commands, added))}>
          {saving.isPending ? 'Сохранение…' : 'Сохранить команды'}
        </Btn>
      </CardForm>
    </Card>
  );
}
