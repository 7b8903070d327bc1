/*
 * Runs the checks for the availability screen and gathers their results into one report. A run
 * loads the list, shows it as unchecked, then checks all entries in parallel and puts each result
 * in place as it arrives. A shared run number tells a run whether a newer one has started or the
 * component is gone, and it must be compared after every wait.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { checkServiceAvailability, loadAvailabilityServices } from './availability-api';
import {
  AVAILABILITY_FALLBACK_SERVICES,
  type AvailabilityReport,
  resetServiceStatus,
  type ServiceStatus,
} from './service-status';

export const AVAILABILITY_REFRESH_MS = 60_000;

const START: AvailabilityReport = { checkedAt: '', services: AVAILABILITY_FALLBACK_SERVICES };

/** Checks all services at once, and again every minute. The results of an older run are dropped. */
export function useAvailability(onStart: () => void) {
  const run = useRef(0);
  const [report, setReport] = useState(START);
  // True from the start, because the first run begins on mount without going through refresh.
  const [isRefreshing, setIsRefreshing] = useState(true);

  const checkAll = async () => {
    run.current += 1;
    const ownRun = run.current;
    const isNewest = () => ownRun === run.current;
    const services = await loadAvailabilityServices();
    if (!isNewest()) return;
    // The list may already carry results. They are cleared, so that the screen shows only what
    // this run has found.
    setReport({ checkedAt: '', services: services.map(resetServiceStatus) });
    await Promise.all(
      services.map(async (entry) => {
        const { service, checkedAt } = await check(entry);
        // Checks finish in any order, so each builds on the latest report. Using the report of
        // this render would lose the results of the others.
        if (isNewest()) setReport((shown) => withResult(shown, service, checkedAt));
      }),
    );
    if (isNewest()) setIsRefreshing(false);
  };
  // The timer keeps its own pace. After a manual refresh at 50 seconds the next run still starts
  // at 60 and replaces it.
  const refresh = () => {
    onStart();
    setIsRefreshing(true);
    setReport(START);
    void checkAll();
  };

  const checkFirst = useEffectEvent(() => void checkAll());
  const checkAgain = useEffectEvent(refresh);
  useEffect(() => {
    checkFirst();
    const timer = setInterval(() => checkAgain(), AVAILABILITY_REFRESH_MS);
    return () => {
      clearInterval(timer);
      // Makes the current run outdated, so answers that arrive after unmounting change nothing.
      run.current += 1;
    };
  }, []);

  return { report, isRefreshing, refresh };
}

/** A failed check has no time of its own, so the report keeps the time of the other checks. */
async function check(entry: ServiceStatus): Promise<{ service: ServiceStatus; checkedAt: string | null }> {
  try {
    const { service, checkedAt } = await checkServiceAvailability(entry.id);
    // withResult finds the row by id. Keeping the requested id makes the result land there even if
    // the reply names another.
    return { service: { ...service, id: entry.id }, checkedAt };
  } catch {
    return { service: { ...resetServiceStatus(entry), ok: false, error: 'network_error' }, checkedAt: null };
  }
}

/**
 * With no time from the check, the shown time stays. If that is still empty, the current time is
 * used, so one failed check is enough to end the "in progress" heading.
 */
const withResult = (
  { checkedAt: shownAt, services }: AvailabilityReport,
  service: ServiceStatus,
  checkedAt: string | null,
): AvailabilityReport => ({
  checkedAt: checkedAt ?? (shownAt || new Date().toISOString()),
  services: services.map((entry) => (entry.id === service.id ? service : entry)),
});
