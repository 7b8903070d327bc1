import { APK_MANIFEST_URL } from '../../config';
import { asRecord, toNumber, toTrimmedString } from '../../core/text/values';
import { compareAppVersions, normalizeVersionName } from '../../core/text/versions';
import { nativeAllowApkUpdate } from '../../platform/app-update';
import { getAppVersionInfo } from '../../platform/app-version';

/** What the service tells of its newest package. */
export interface AppUpdateManifest {
  /** The whole address of the package. */
  apkUrl: string;
  versionName: string;
  /** Number of the build; 0 when the release has none. */
  versionCode: number;
  /** Only a release that says so can be put off. */
  mandatory: boolean;
  /** What is new, one thing a line. */
  notes: string;
  releaseDate: string;
}

/** The newest release, when this installation may take it and it is newer than what runs here. */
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

/** A package comes from where its manifest lies, and nobody on the way can have changed it; else there is none. */
function readPackageUrl(apkUrl: unknown): string | null {
  const address = toTrimmedString(apkUrl);
  if (!address || !URL.canParse(address, APK_MANIFEST_URL)) return null;
  const url = new URL(address, APK_MANIFEST_URL);
  return url.protocol === 'https:' && url.host === new URL(APK_MANIFEST_URL).host ? url.href : null;
}

async function isNewer({ versionCode, versionName }: AppUpdateManifest): Promise<boolean> {
  // A phone that does not tell what is installed is offered the release.
  const installed = await getAppVersionInfo().catch(() => ({ version: '', build: '' }));
  if (versionCode > 0) return versionCode > toNumber(installed.build);
  return compareAppVersions(versionName, installed.version) > 0;
}
