/*
 * Backs the sticker settings with storage info, the running action and a status message. Each
 * action goes through `run`, which takes the lock, publishes the status and refetches the storage
 * info at the end. The two that drop local stickers first pass through `ask` for a confirmation.
 * The functions below the hook do the work and turn its counts into the text that `run` shows.
 */
import { useQuery } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { confirmAction } from '../ui/layers/confirm-action';
import { clearStickerCache, getStickerStorageInfo } from './cache/sticker-cache';
import { redownloadAllStickers, syncAllStickersInBackground } from './cache/sticker-sync';
import { installStickerPack } from './install-packs';
import type { StickerPack } from './sticker-urls';

export type StickerActions = ReturnType<typeof useStickerActions>;

/** The actions of the settings page for the stickers of this device. Only one runs at a time. */
export function useStickerActions() {
  const { data: info, refetch } = useQuery({
    queryKey: ['sticker-storage'],
    queryFn: getStickerStorageInfo,
    staleTime: 0,
  });
  const [busy, setBusy] = useState<'sync' | 'redownload' | 'clear' | null>(null);
  const [status, setStatus] = useState('');
  // A ref changes at once, while `busy` changes only with the next render, so a quick second press
  // would still see the old `busy`.
  const isRunning = useRef(false);

  /** Runs an action. `work` resolves with the message for the user. */
  const run = async (action: NonNullable<typeof busy>, work: () => Promise<string>, saying = '') => {
    // A call during another action is dropped, not queued.
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(action);
    setStatus(saying);
    try {
      setStatus(await work());
    } catch {
      setStatus('Не удалось очистить кэш. Попробуйте ещё раз.');
    } finally {
      isRunning.current = false;
      setBusy(null);
      // Also runs after a failure, since the work may have changed the storage before it threw.
      void refetch();
    }
  };
  const ask = async (question: string, ...task: Parameters<typeof run>) => {
    // The lock is not held while the question is open, so `run` checks it again after the answer.
    if (!isRunning.current && (await confirmAction(question))) await run(...task);
  };

  return {
    info,
    busy,
    status,
    sync: () => void run('sync', syncNow),
    redownload: () => void ask('Удалить все локальные стикеры и скачать заново?', 'redownload', redownloadNow),
    clear: () => void ask('Очистить кэш стикеров? Чаты и сообщения не затрагиваются.', 'clear', clearNow),
    install: (packs: readonly StickerPack[]) => void run('sync', () => installStickerPacks(packs), 'Скачивание…'),
  };
}

async function syncNow(): Promise<string> {
  const { downloaded, already, failed } = await syncAllStickersInBackground();
  return `Синхронизировано: +${downloaded}, уже было ${already}${lossText(failed)}`;
}

async function redownloadNow(): Promise<string> {
  const { downloaded, failed } = await redownloadAllStickers();
  return `Перескачано: ${downloaded}${lossText(failed)}`;
}

async function clearNow(): Promise<string> {
  await clearStickerCache();
  return 'Кэш стикеров очищен';
}

/**
 * Installs the packs one after another and counts each outcome under the name that
 * `installStickerPack` returns. A throw ends the loop, so later packs are not tried, and the
 * message is returned here instead of reaching the `catch` of `run`.
 */
async function installStickerPacks(packs: readonly StickerPack[]): Promise<string> {
  const results = { installed: 0, partial: 0, unavailable: 0 };
  try {
    for (const pack of packs) results[await installStickerPack(pack)] += 1;
  } catch {
    return 'Не удалось скачать стикеры. Повторите загрузку.';
  }
  // Unavailable packs take precedence: with 1 unavailable and 2 partial, only the 1 is reported.
  if (results.unavailable > 0) {
    return `Временно недоступны наборы: ${results.unavailable}. Остальные стикеры добавлены.`;
  }
  return results.partial > 0 ? 'Стикеры добавлены. Недоступные файлы догрузятся автоматически.' : 'Стикеры скачаны';
}

const lossText = (failed: number): string => (failed > 0 ? `, не удалось ${failed}` : '');
