import { APK_MANIFEST_URL } from '../../config';
import { asRecord, toNumber, toTrimmedString } from '../../core/text/values';
import { compareAppVersions, normalizeVersionName } from '../../core/text/versions';
import { nativeAllowApkUpdate } from '../../platform/phone/app-update';
import { getAppVersionInfo } from '../../platform/browser/app-version';

/** The service's description of its newest package. */
export interface AppUpdateManifest {
  /** The complete address of the package. */
  apkUrl: string;
  versionName: string;
  /** The build number. 0 if the release has none. */
  versionCode: number;
  /** Whether the user must install the release. Only an explicit "false" allows postponing it. */
  mandatory: boolean;
  /** The news of the release, one per line. */
  notes: string;
  releaseDate: string;
}

/** The newest release. Null if it is not newer than the running app, or this installation cannot install it. */
export async function findUpdate(): Promise<AppUpdateManifest | null> {
  if (!(await nativeAllowApkUpdate())) return null;
  const response = await fetch(APK_MANIFEST_URL, { cache: 'no-store' });
  const manifest = response.ok ? parseManifest(await response.json()) : null;
  return manifest && (await isNewer(manifest)) ? manifest : null;
}

function parseManifest(value: unknown): AppUpdateManifest | null {
  const record = asRecord(value);
  const apkUrl = readPackageUrl(record.apkUrl);
  if (!apkUrl) return null;
  return {
    apkUrl,
    versionName: normalizeVersionName(record.versionName),
    versionCode: Math.max(0, toNumber(record.versionCode)),
    mandatory: record.mandatory !== false,
    notes: toTrimmedString(record.notes),
    releaseDate: toTrimmedString(record.releaseDate),
  };
}

/** A package must come over HTTPS from the host of its manifest. Otherwise the result is null. */
function readPackageUrl(apkUrl: unknown): string | null {
  const address = toTrimmedString(apkUrl);
  if (!address || !URL.canParse(address, APK_MANIFEST_URL)) return null;
  const url = new URL(address, APK_MANIFEST_URL);
  return url.protocol === 'https:' && url.host === new URL(APK_MANIFEST_URL).host ? url.href : null;
}

async function isNewer({ versionCode, versionName }: AppUpdateManifest): Promise<boolean> {
  // If the installed version is unknown, the release is offered.
  const installed = await getAppVersionInfo().catch(() => ({ version: '', build: '' }));
  if (versionCode > 0) return versionCode > toNumber(installed.build);
  return compareAppVersions(versionName, installed.version) > 0;
}
