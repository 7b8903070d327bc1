/*
 * Keeps the typed text, and sends its trimmed form through a mutation that goes by way of
 * `createOnce`. To tell whether a folder has already been made, the code counts the folders of
 * that name in the settings store before and after a reload. The field stays usable during the
 * request, so the user can type and submit a different name meanwhile.
 */
import { useMutation } from '@tanstack/react-query';
import { type FormEvent, useState } from 'react';
import { createChatFolder, loadFolders } from '../../chats/folders-api';
import { useUnsavedForm } from '../../ui/layers/covers';
import { useToastIfLeft } from '../../ui/layers/refusals';
import { messageOf } from '../../core/api/api-errors';
import { createOnce } from '../../core/api/create-once';
import { useSettingsStore } from '../../core/stores/settings-store';
import { Btn } from '../../ui/controls/Btn';
import { Input } from '../../ui/controls/Input';
import { named } from '../../ui/controls/named';
import styles from './Folders.module.css';

const LONGEST_NAME = 64;
const FAILURE = 'Не удалось создать папку';

/** Creates a folder. After a failure the name stays in the field for the next attempt. */
export function NewFolderForm() {
  const [text, setText] = useState('');
  // The trimmed name is what is sent, and what `onSuccess` compares with the field.
  const name = text.trim();
  const toastIfLeft = useToastIfLeft();
  const creation = useMutation({
    mutationFn: createFolder,
    // The next name may already stand there.
    onSuccess: (_reply, created) => setText((now) => (now.trim() === created ? '' : now)),
    // The field shows the same failure through `creation.isError`. The toast is meant for a user
    // who has left the form.
    onError: (error) => toastIfLeft(FAILURE, error),
  });
  // Only the name that is being created is blocked, which stops a double submit. Another name may
  // follow at once.
  const isReady = name !== '' && !(creation.isPending && creation.variables === name);
  useUnsavedForm(isReady);

  const handleSubmit = (event: FormEvent) => {
    event.preventDefault();
    if (isReady) creation.mutate(name);
  };

  return (
    <form className={styles.newFolder} onSubmit={handleSubmit}>
      <Input
        aria-label="Новая папка"
        placeholder="Новая папка"
        maxLength={LONGEST_NAME}
        value={text}
        error={creation.isError && messageOf(creation.error, FAILURE)}
        onChange={({ target }) => setText(target.value)}
      />
      <Btn type="submit" icon="plus" {...named('Создать папку')} disabled={!isReady} />
    </form>
  );
}

/**
 * `known` is counted before the request, so a folder that had this name earlier is not taken for
 * the new one.
 */
const createFolder = (name: string): Promise<unknown> =>
  createOnce({
    wish: ['folder', name],
    known: namesakesOf(name),
    // Reloads the folders first, as the count comes from the store. With one namesake before and
    // two now the result is true. With an equal count it is undefined, not false.
    find: async (known) => {
      await loadFolders();
      return namesakesOf(name) > known || undefined;
    },
    create: async () => {
      await createChatFolder(name);
      return true;
    },
  });

/** The number of folders with this name. Several folders may have the same name. */
const namesakesOf = (name: string): number =>
  (useSettingsStore.getState().settings?.chatFolders ?? []).filter((folder) => folder.name === name).length;
