import { createLiveLocationRefreshToken, prepareLiveLocation } from '../../location/live-location';
import { getCurrentLocation, type LocationFix } from '../../platform/geolocation';

const REQUEST = { maximumAgeMs: 1000, timeoutMs: 12_000 };
const REUSED_FOR_MS = 60_000;
/** Android may have asked the user something in between. */
const STALE_AFTER_MS = 30_000;

/** Where the sender is, with what lets this device go on telling it. */
export interface AlertPosition extends LocationFix {
  refreshToken: string;
}

/** The position of an earlier try while it is fresh, else a new one. */
export async function findAlertPosition(known: AlertPosition | null): Promise<AlertPosition> {
  if (known && ageOf(known) <= REUSED_FOR_MS) return known;
  const fix = await getCurrentLocation(REQUEST);
  await prepareLiveLocation();
  const fresh = ageOf(fix) > STALE_AFTER_MS ? await getCurrentLocation(REQUEST) : fix;
  return { ...fresh, refreshToken: known?.refreshToken ?? createLiveLocationRefreshToken() };
}

const ageOf = ({ measuredAt }: LocationFix): number => Date.now() - Date.parse(measuredAt);
