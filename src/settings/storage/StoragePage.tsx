/*
 * Shows what the app stores on this device and offers three deletions, each behind a confirmation.
 * Clearing the cache or the media keeps the user on the page: the figures are collected again and
 * the row reports success for a moment. The full wipe ends with leaving the app, so it refreshes
 * nothing. Its question is put together from the losses that apply to this device.
 */
import { useMutation, useQuery } from '@tanstack/react-query';
import { listStoredAccounts } from '../../core/account/stored-accounts';
import { useChatStore } from '../../core/stores/chat-store';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { exitApp } from '../../platform/browser/app-state';
import { Card, CardColumns } from '../../ui/controls/Card';
import { LinkRow } from '../../ui/controls/Rows';
import { useDoneMark } from '../../ui/hooks/use-done-mark';
import { confirmAction, tellUser } from '../../ui/layers/confirm-action';
import { clearCacheAndDrafts, clearMediaCopies, wipeAllLocalData } from './local-data';
import { collectStorageStats } from './storage-stats';
import { StorageFigures } from './StorageFigures';
import { StorageSummary } from './StorageSummary';

const DONE_MS = 3000;

const WIPE_QUESTION =
  'Полностью очистить приложение?\n\nБудут удалены кэш, медиа, стикеры, черновики, локальные базы И выполнен выход из аккаунта — как при переустановке. Это действие необратимо.';
const SECRET_LOSS =
  'Старые сообщения секретных чатов больше нельзя будет прочитать: их ключ есть только на этом устройстве.';

/** The data that the app keeps on this device, and three ways to delete it. */
export function StoragePage() {
  // Collecting the figures needs no connection, and 'always' keeps the query from being paused
  // while offline. With both times at 0, no earlier figures are reused when the page is opened
  // again.
  const { data: stats, refetch } = useQuery({
    queryKey: ['storage'],
    queryFn: collectStorageStats,
    networkMode: 'always',
    staleTime: 0,
    gcTime: 0,
  });
  // A single mark serves both rows, so they cannot both report success at once.
  const [done, setDone] = useDoneMark<'cache' | 'media'>(DONE_MS);
  // Deleting local data has to work offline too, where a mutation would otherwise wait for the
  // connection.
  const cacheCleaning = useMutation({ mutationFn: clearCacheAndDrafts, networkMode: 'always' });
  const wipe = useMutation({ mutationFn: wipeDevice, networkMode: 'always' });

  const handleCache = async () => {
    if (!(await confirmAction('Очистить локальный кэш, черновики и браузерные cache-хранилища?'))) return;
    // A failed cleaning rejects here, so the row does not claim success. The figures are refreshed
    // before the mark is set, so that both agree.
    await cacheCleaning.mutateAsync();
    await refetch();
    setDone('cache');
  };
  const handleMedia = async () => {
    if (!(await confirmAction('Очистить локальный кэш медиа? Файлы потребуется загрузить заново.'))) return;
    await clearMediaCopies();
    await refetch();
    setDone('media');
  };
  const handleWipe = async () => {
    // The extra warning is needed as soon as one of the loaded chats is secret.
    const hasSecrets = useChatStore.getState().chats.some(({ kind }) => kind === 'secret');
    // `filter` removes the parts that do not apply, which are `false` or an empty string. With no
    // secret chat and one other account, two paragraphs remain.
    const question = [WIPE_QUESTION, hasSecrets && SECRET_LOSS, describeOthersLoss()].filter(Boolean).join('\n\n');
    if (await confirmAction(question)) wipe.mutate();
  };

  // Shown only when no cleaning is running, because the pending text takes precedence in the row.
  const cacheLabel = done === 'cache' ? 'Кэш очищен' : 'Очистить кэш приложения';
  return (
    <CardColumns>
      <div>
        <Card>
          <StorageSummary stats={stats} />
        </Card>
        <Card>
          <StorageFigures stats={stats} />
        </Card>
      </div>
      <div>
        <Card>
          <LinkRow
            danger
            icon="trash"
            title={cacheCleaning.isPending ? 'Очистка...' : cacheLabel}
            note="IndexedDB, черновики и Cache API"
            disabled={cacheCleaning.isPending}
            onClick={() => void handleCache()}
          />
          <LinkRow
            icon="image"
            tone="orange"
            title={done === 'media' ? 'Медиа-кэш очищен' : 'Очистить медиа-кэш'}
            note="Локальные копии изображений, видео и стикеров"
            onClick={() => void handleMedia()}
          />
        </Card>
        <Card>
          <LinkRow
            danger
            icon="power"
            title={wipe.isPending ? 'Очистка приложения…' : 'Очистить всё (как переустановка)'}
            note="Кэш, медиа, стикеры, черновики, локальные базы и выход из аккаунта. Приложение перезапустится как после установки."
            disabled={wipe.isPending}
            onClick={() => void handleWipe()}
          />
        </Card>
      </div>
    </CardColumns>
  );
}

/** What the wipe means for the other people whose accounts are on this phone. Empty if there are none. */
function describeOthersLoss(): string {
  // The signed-in user is left out, since the main question already announces that sign-out.
  const others = listStoredAccounts().filter(({ id }) => id !== getSignedInUserId());
  // The empty string makes the caller drop this paragraph.
  if (others.length === 0) return '';
  const names = others.map(({ name }) => name).join(', ');
  return `Выход произойдёт и из других аккаунтов: ${names}. Их неотправленные сообщения пропадут, а старые секретные здесь больше не откроются.`;
}

/** Deletes everything, including the account, and restarts the app. */
const wipeDevice = (): Promise<void> =>
  wipeAllLocalData(async (left) => {
    // Awaited before the exit, because the restart would take the message away before it could be
    // read.
    if (left.length > 0) await tellUser('Удалено не всё', `На этом устройстве осталось: ${left.join(', ')}.`);
    await exitApp({ reloadFallback: true });
  });
