import { keepTrying } from '../../core/on-return';
import { isNativeApp } from '../../platform/app-kind';
import { runWhenIdle } from '../../platform/browser/idle';
import { keepPartFile } from '../../platform/browser/load-part';
import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { isDataSaverOn } from '../../platform/browser/network';

/** The build writes it: the files of all parts that load after a press, the most used first. */
const LIST = 'assets/parts.json';
/** The messages of the first chats load before. */
const PAUSE_MS = 3000;
const IDLE_LIMIT_MS = 5000;

/** The release and the day for which the browser has all files. Every release has another name for this script. */
const KEPT_KEY = 'talchat-parts-kept';
const address = import.meta.url;

/** When the browser's cache was cleared, this script came from the network too. */
function isCacheKept(): boolean {
  const [script] = performance.getEntriesByName(address) as PerformanceResourceTiming[];
  return !script?.transferSize;
}

async function readList(): Promise<string[]> {
  const response = await fetch(import.meta.env.BASE_URL + LIST);
  if (!response.ok) throw new Error(`${LIST}: ${response.status}`);
  return response.json();
}

/**
 * Fetches the code of everything that opens after a press, so that it also opens when the network is gone. The files
 * only go into the browser's cache. They run when they are needed. Returns a function that stops it.
 */
export function fetchPartsAhead(): () => void {
  let isOver = false;
  const kept = `${address} ${new Date().toDateString()}`;
  const fetchAll = async () => {
    for (const path of await keepTrying(readList)) {
      await new Promise<void>((resolve) => runWhenIdle(resolve, IDLE_LIMIT_MS));
      if (isOver || isDataSaverOn()) return;
      await keepTrying(() => keepPartFile(path));
    }
    storeLocalValue(KEPT_KEY, kept);
  };
  // The phone shell has all files on the device, and the server for development builds them when they are needed.
  const isPossible = import.meta.env.PROD && !isNativeApp() && !isDataSaverOn();
  const isNeeded = isPossible && !(readLocalValue(KEPT_KEY) === kept && isCacheKept());
  const timer = isNeeded ? setTimeout(() => void fetchAll(), PAUSE_MS) : undefined;
  return () => {
    isOver = true;
    clearTimeout(timer);
  };
}
