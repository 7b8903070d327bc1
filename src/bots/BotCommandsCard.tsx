/*
 * Shows one bot's stored commands with the unsaved edits laid over them, and sends the result when
 * the user saves. Edits are kept as functions, not as a finished list: rendering runs them over
 * the query's data, and saving runs the same functions over a list passed in at that time. The
 * typed row counts as one more edit, so saving takes it along even if it was not added first. A
 * successful save replaces the cached list and drops the edits.
 */
import { useMutation, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { useUnsavedForm } from '../ui/layers/covers';
import { toastRefusal } from '../ui/layers/refusals';
import { ownKey, queryClient } from '../core/api/query-client';
import { saveOver } from '../core/api/save-over';
import type { BotCommand } from '../core/records/chat';
import { Btn } from '../ui/controls/Btn';
import { Card, CardForm } from '../ui/controls/Card';
import { IconBtn } from '../ui/controls/IconBtn';
import { Input } from '../ui/controls/Input';
import { QueryNotice } from '../ui/controls/Notice';
import { confirmAbout } from '../ui/layers/confirm-action';
import { toBotWord, withCommand } from './bot-rules';
import { getBotCommands, setBotCommands } from './bots-api';
import styles from './Bots.module.css';

/** A change of the latest list, which another device may have changed too. */
type Edit = (commands: readonly BotCommand[]) => BotCommand[];

/**
 * Runs the edits oldest first, each on the result of the one before. If the stored list is a, b
 * and the edit removes a, the card shows b; if another device has added c before the save, the
 * same edit gives b, c, so c is not lost.
 */
const withEdits = (commands: readonly BotCommand[], edits: readonly Edit[]) =>
  edits.reduce((list, edit) => edit(list), commands);

const NOTHING: BotCommand = { command: '', description: '' };

/** Edits the commands that the bot's chat offers. Changes apply when they are saved. */
export function BotCommandsCard({ username }: { username: string }) {
  const queryKey = ownKey('bot-commands', username);
  const stored = useQuery({ queryKey, queryFn: ({ signal }) => getBotCommands(username, signal), staleTime: 0 });
  const [edits, setEdits] = useState<readonly Edit[]>([]);
  const [added, setAdded] = useState(NOTHING);
  const saving = useMutation({
    mutationFn: (edited: readonly Edit[]) =>
      saveOver(
        `commands of ${username}`,
        () => getBotCommands(username),
        (latest) => withEdits(latest, edited),
        (commands) => setBotCommands(username, commands),
      ),
    onSuccess: (saved) => {
      // The cache must get the saved list along with the clearing of the edits. Without it, the
      // card would fall back to the list from before the save.
      queryClient.setQueryData(queryKey, saved);
      setEdits([]);
      setAdded(NOTHING);
    },
    onError: (error) => toastRefusal('Не удалось сохранить команды', error),
  });
  useUnsavedForm((edits.length > 0 || added.command + added.description !== '') && !saving.isPending);

  if (!stored.data) {
    return (
      <Card>
        <QueryNotice query={stored} failure="Не удалось загрузить команды" />
      </Card>
    );
  }

  const commands = withEdits(stored.data, edits);
  // Used both for adding and for saving. A row without a command is harmless here, since
  // withCommand then leaves the list as it is.
  const editsWithAdded: readonly Edit[] = [...edits, (latest) => withCommand(latest, added)];
  const handleAdd = () => {
    if (!added.command) return;
    setEdits(editsWithAdded);
    setAdded(NOTHING);
  };
  const handleRemove = async (command: string) => {
    if (!(await confirmAbout(`/${command}`, 'Удалить команду бота из списка?'))) return;
    // The confirmation is awaited, so `edits` from the moment of the click may be out of date. The
    // updater form appends to the current edits instead.
    setEdits((known) => [...known, (latest) => latest.filter((entry) => entry.command !== command)]);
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
        <Btn size="sm" disabled={saving.isPending} onClick={() => saving.mutate(editsWithAdded)}>
          {saving.isPending ? 'Сохранение…' : 'Сохранить команды'}
        </Btn>
      </CardForm>
    </Card>
  );
}
