import { isRecent } from '../../core/is-recent';
import { createLiveLocationRefreshToken, prepareLiveLocation } from '../../location/live-location';
import { getCurrentLocation, type LocationFix } from '../../platform/browser/geolocation';

const REQUEST = { maximumAgeMs: 1000, timeoutMs: 12_000 };
const REUSED_FOR_MS = 60_000;
/** While Android asks the user for permissions, the position can grow this much older. Then it is measured again. */
const STALE_AFTER_MS = 30_000;

/** The position of the sender, with the token that lets this device update it later. */
export interface AlertPosition extends LocationFix {
  refreshToken: string;
}

/** Reuses the position of an earlier attempt while it is fresh. */
export async function findAlertPosition(known: AlertPosition | null): Promise<AlertPosition> {
  if (known && ageOf(known) <= REUSED_FOR_MS) return known;
  const fix = await getCurrentLocation(REQUEST);
  const foundAt = Date.now();
  await prepareLiveLocation();
  const fresh = isRecent(foundAt, STALE_AFTER_MS) ? fix : await getCurrentLocation(REQUEST);
  return { ...fresh, refreshToken: known?.refreshToken ?? createLiveLocationRefreshToken() };
}

const ageOf = ({ measuredAt }: LocationFix): number => Date.now() - Date.parse(measuredAt);
