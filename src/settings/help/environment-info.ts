/** The details of the browser and the screen that support needs. */

import { scriptHeap } from '../storage/storage-stats';

/**
 * One line of the details. The panel uses the label as the key of its row, so labels must differ
 * within the whole list.
 */
export interface InfoEntry {
  label: string;
  value: string;
}

/**
 * The part of `navigator.connection` that is read here. The fields are optional, as browsers
 * differ in what they offer.
 */
interface NetworkInfo {
  effectiveType?: string;
  downlink?: number;
  rtt?: number;
  saveData?: boolean;
}

const MEGABYTE = 1024 ** 2;

/**
 * Reads everything anew at each call, so a resized window shows up in the next one. The UTC offset
 * has the sign of `getTimezoneOffset`: Moscow, three hours ahead, gives -180.
 */
export function collectEnvironmentInfo(version: string): InfoEntry[] {
  const pairs: [string, unknown][] = [
    ['Версия приложения', version],
    ...browserInfo(),
    ...networkInfo(),
    ['Экран', `${screen.width}×${screen.height}`],
    ['Окно', `${innerWidth}×${innerHeight}`],
    ['Pixel ratio', devicePixelRatio],
    ['Глубина цвета', `${screen.colorDepth}-bit`],
    ['Ориентация', screen.orientation?.type],
    ['URL', location.href],
    ['Referrer', document.referrer],
    ['Тема', document.documentElement.dataset.theme],
    ...heapInfo(),
    ['Часовой пояс', timeZoneName()],
    ['Смещение UTC (мин)', new Date().getTimezoneOffset()],
  ];
  // Null, undefined and empty text become a dash. Zero survives, because it is turned into text
  // before the check: a device without a touch screen shows "0".
  return pairs.map(([label, value]) => ({ label, value: String(value ?? '') || '—' }));
}

export const timeZoneName = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;

function browserInfo(): [string, unknown][] {
  const { userAgent, platform, language, languages, onLine, cookieEnabled, hardwareConcurrency, maxTouchPoints } =
    navigator;
  return [
    ['User-Agent', userAgent],
    ['Платформа', platform],
    ['Язык', language],
    ['Языки', languages.join(', ')],
    ['Онлайн', yesOrNo(onLine)],
    ['Cookies', cookieEnabled ? 'включены' : 'выключены'],
    ['Ядра CPU', hardwareConcurrency],
    ['Память (ГБ)', (navigator as { deviceMemory?: number }).deviceMemory],
    ['Сенсорных точек', maxTouchPoints],
  ];
}

/**
 * Without the connection object the rows are left out entirely, instead of showing dashes.
 */
function networkInfo(): [string, unknown][] {
  const { connection } = navigator as { connection?: NetworkInfo };
  if (!connection) return [];
  return [
    ['Тип сети', connection.effectiveType],
    ['Скорость (Mbps)', connection.downlink],
    ['RTT (мс)', connection.rtt],
    ['Экономия трафика', yesOrNo(connection.saveData)],
  ];
}

/**
 * Gives used size and limit in one row, or no row when the heap cannot be read. 52,428,800 used
 * bytes appear as "50.0".
 */
function heapInfo(): [string, unknown][] {
  const heap = scriptHeap();
  if (!heap) return [];
  const used = (heap.usedJSHeapSize / MEGABYTE).toFixed(1);
  return [['JS heap (МБ)', `${used} / ${(heap.jsHeapSizeLimit / MEGABYTE).toFixed(0)}`]];
}

/**
 * An unknown value counts as no, so a connection that does not tell `saveData` reads "нет".
 */
const yesOrNo = (is: boolean | undefined): string => (is ? 'да' : 'нет');
