/** Tells the service which device and version this account uses. Also sends the position if the user allows it. */

import { isAndroidApp, isNativeApp } from '../../platform/app-kind';
import { formatVersion, getAppVersionInfo } from '../../platform/browser/app-version';
import { getCurrentLocation } from '../../platform/browser/geolocation';
import { checkPermission, type PermissionState } from '../../platform/browser/permissions';
import { apiClient } from '../api/api-client';
import { isRecent } from '../is-recent';
import { asRecord } from '../text/values';
import { isPageForeground } from '../connection/foreground';
import { getSocket, getSocketDeviceId } from '../connection/socket';

const REPORT_EVERY_MS = 60_000;
const LOCATION_EVERY_MS = 600_000;

interface ReportLoop {
  accountId: string;
  isStopped: boolean;
  isReporting: boolean;
  /** The service asked for a position while a report was being sent. */
  isLocationDue: boolean;
  lastPermission?: PermissionState;
  lastLocationAt: number;
}

let currentLoop: ReportLoop | null = null;

/** Reports now, every minute, and whenever the page or the connection comes back. */
export function startDeviceReports(accountId: string): () => void {
  const loop: ReportLoop = {
    accountId,
    isStopped: false,
    isReporting: false,
    isLocationDue: false,
    lastLocationAt: 0,
  };
  currentLoop = loop;
  const report = () => void reportClientDevice();
  const answerLocationRequest = (payload: unknown) => {
    if (Number(asRecord(payload).expiresAt) > Date.now()) void reportClientDevice(true);
  };

  const socket = getSocket();
  socket.on('connect', report);
  socket.on('client:location-request', answerLocationRequest);
  document.addEventListener('visibilitychange', report);
  window.addEventListener('focus', report);
  const interval = setInterval(report, REPORT_EVERY_MS);
  report();

  return () => {
    loop.isStopped = true;
    if (currentLoop === loop) currentLoop = null;
    clearInterval(interval);
    socket.off('connect', report);
    socket.off('client:location-request', answerLocationRequest);
    document.removeEventListener('visibilitychange', report);
    window.removeEventListener('focus', report);
  };
}

/** Sends one report. With `force`, it contains a new position even if the last one is recent. */
export async function reportClientDevice(force = false): Promise<void> {
  const loop = currentLoop;
  if (!loop || loop.isStopped || !isPageForeground()) return;
  loop.isLocationDue ||= force;
  if (loop.isReporting) return;

  loop.isReporting = true;
  const isForced = loop.isLocationDue;
  loop.isLocationDue = false;
  try {
    await sendReports(loop, isForced);
  } catch {
    // The next report tries again.
  } finally {
    loop.isReporting = false;
  }
  if (loop.isLocationDue) await reportClientDevice(true);
}

async function sendReports(loop: ReportLoop, isForced: boolean): Promise<void> {
  const { version, build } = await getAppVersionInfo();
  const device = {
    accountId: loop.accountId,
    deviceId: getSocketDeviceId(),
    version: formatVersion(version, build),
    platform: platformName(),
  };
  const send = async (permission: PermissionState, location?: unknown) => {
    if (!loop.isStopped) await apiClient.post('/client/device', { ...device, permission, location });
  };

  const wasGranted = loop.lastPermission === 'granted';
  const permission = await notePermission(loop);
  await send(permission);
  const isKnown = wasGranted && isRecent(loop.lastLocationAt, LOCATION_EVERY_MS);
  if (permission !== 'granted' || (isKnown && !isForced) || loop.isStopped) return;

  const location = await getCurrentLocation({ maximumAgeMs: 0, timeoutMs: 20_000, requestPermission: false }).catch(
    () => undefined, // Without a position, the service still gets the permission.
  );
  // The user may take the permission back during the search for the position.
  const permissionNow = await notePermission(loop);
  const isShared = permissionNow === 'granted' && location !== undefined;
  await send(permissionNow, isShared ? location : undefined);
  if (isShared) loop.lastLocationAt = Date.now();
}

async function notePermission(loop: ReportLoop): Promise<PermissionState> {
  const permission = await checkPermission('location');
  loop.lastPermission = permission;
  if (permission !== 'granted') loop.lastLocationAt = 0;
  return permission;
}

function platformName(): string {
  if (!isNativeApp()) return 'web';
  return isAndroidApp() ? 'android' : 'ios';
}
