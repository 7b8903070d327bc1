/*
 * Offers two actions that delete local data after a question, and three that export journals. The
 * journals are read from their stores at the moment of the click, so the panel does not render
 * again with each new entry. The error file combines three sources: the error log as it is, and
 * the failed entries of the other two.
 */
import { toastRefusal } from '../ui/layers/refusals';
import { exportJsonFile } from '../conversation/export/export-file';
import { queryClient } from '../core/api/query-client';
import { resetKeyStore } from '../core/secret/device-keys';
import { useErrorLogStore } from '../core/stores/error-log';
import { isFailedRequest, useFetchLog } from '../core/stores/fetch-log';
import { useWsLog } from '../core/stores/ws-log';
import { Card } from '../ui/controls/Card';
import { LinkRow } from '../ui/controls/Rows';
import { useDoneMark } from '../ui/hooks/use-done-mark';
import { confirmAction } from '../ui/layers/confirm-action';
import { isFailedEvent } from './ErrorLogPanel';

const DONE_MS = 2000;

/** Clears caches and keys, and saves the journals as files. */
export function CacheToolsPanel() {
  // Both actions share one mark, which names the row whose title reports success.
  const [done, setDone] = useDoneMark<'queries' | 'keys'>(DONE_MS);

  const handleQueries = async () => {
    if (!(await confirmAction('Очистить кэш запросов? Данные будут загружены заново.'))) return;
    // Data on screen stays until the new answer arrives.
    queryClient.removeQueries({ type: 'inactive' });
    // Runs after the removal, so it reaches only the queries that are left: those in use are
    // marked as outdated and load again. Nothing waits for them, so the mark appears before the
    // new data.
    void queryClient.invalidateQueries();
    setDone('queries');
  };
  const handleKeys = async () => {
    const question = 'Удалить локальную базу шифрования? Ранее зашифрованные сообщения могут стать недоступны.';
    if (!(await confirmAction(question))) return;
    try {
      // The mark must wait for this call, because a failure has to show the refusal and not a
      // success.
      await resetKeyStore();
      setDone('keys');
    } catch (error) {
      toastRefusal('Не удалось сбросить ключи', error);
    }
  };
  return (
    <Card>
      <LinkRow
        icon="refresh"
        title={done === 'queries' ? '✓ Кэш очищен' : 'Очистить кэш запросов'}
        note="Принудительная перезагрузка всех данных"
        onClick={() => void handleQueries()}
      />
      <LinkRow
        danger
        icon="key"
        title={done === 'keys' ? '✓ Ключи удалены' : 'Сбросить E2EE ключи (IndexedDB)'}
        note="Секретные чаты потребуют повторного обмена ключами"
        onClick={() => void handleKeys()}
      />
      <LinkRow
        icon="download"
        title="Экспортировать WS-лог"
        note="Скачать JSON с историей WS-событий"
        onClick={() => save('ws-log', useWsLog.getState().entries)}
      />
      <LinkRow
        icon="download"
        title="Экспортировать Fetch-лог"
        note="Скачать JSON со всеми HTTP/fetch запросами"
        onClick={() => save('fetch-log', useFetchLog.getState().entries)}
      />
      <LinkRow
        icon="download"
        title="Экспортировать ошибки"
        note="Скачать JS, Fetch и WebSocket ошибки одним JSON"
        onClick={() =>
          save('error-log', {
            js: useErrorLogStore.getState().entries,
            fetch: useFetchLog.getState().entries.filter(isFailedRequest),
            ws: useWsLog.getState().entries.filter(isFailedEvent),
          })
        }
      />
    </Card>
  );
}

/**
 * The time in milliseconds keeps the names of repeated exports apart. Errors are handled here
 * because the click handlers do not wait for the result.
 */
function save(name: string, entries: unknown): void {
  exportJsonFile(`${name}-${Date.now()}.json`, entries).catch((error: unknown) =>
    toastRefusal('Не удалось сохранить файл', error),
  );
}
