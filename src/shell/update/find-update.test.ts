/*
 * Checks how version names are ordered and which releases findUpdate offers, from the manifest's
 * JSON to the package address it accepts. The configuration, the phone's permission, the installed
 * version and the network are replaced, while the parsing and comparing are the real code. The
 * helper find sets up the installed app and the manifest, then runs the whole search.
 */
import { describe, expect, it, vi } from 'vitest';
import { compareAppVersions } from '../../core/text/versions';
import { getAppVersionInfo } from '../../platform/browser/app-version';
import { findUpdate } from './find-update';

vi.mock('../../config', () => ({ APK_MANIFEST_URL: 'https://api.example/apk/chat/manifest.json' }));
// Without this permission findUpdate returns null before it requests the manifest, and no case
// could be offered.
vi.mock('../../platform/phone/app-update', () => ({ nativeAllowApkUpdate: async () => true }));
vi.mock('../../platform/browser/app-version', () => ({ getAppVersionInfo: vi.fn() }));

const find = (manifest: object) => {
  vi.mocked(getAppVersionInfo).mockResolvedValue({ version: '1.2.0', build: '100' });
  // Response.json answers with status 200, so the response counts as ok, and the manifest passes
  // through real JSON.
  vi.stubGlobal('fetch', async () => Response.json(manifest));
  return findUpdate();
};

describe('a version name', () => {
  it.each([
    ['1.2.1', '>', '1.2'],
    ['1.10', '>', '1.9'],
    ['1.2', '>', '1.2beta'],
    ['1.2rc', '>', '1.2beta'],
    ['v1.2', '=', '1.2.0'],
    ['1.2rc', '<', '1.2'],
    // A zero at the end does not count, but the part after it does.
    ['1.2', '<', '1.2.0.1'],
    ['1.2.0.1', '>', '1.2'],
    ['1', '>', ''],
  ])('%s %s %s', (name, sign, installed) => {
    expect('<=>'[Math.sign(compareAppVersions(name, installed)) + 1]).toBe(sign);
  });
});

// A build number above 0 decides alone: 100 is not newer than the installed 100, even with the
// name 9.0. Without a usable number the names decide, so 1.2.1 beats 1.2.0.
describe('a release', () => {
  it.each([
    [{ versionCode: 101, versionName: '1.0' }, true],
    [{ versionCode: 100, versionName: '9.0' }, false],
    [{ versionCode: 0, versionName: '1.2.1' }, true],
    [{ versionCode: 'next', versionName: '1.2' }, false],
    [{}, false],
  ])('%j is offered: %s', async (version, isOffered) => {
    expect(Boolean(await find({ apkUrl: 'chat.apk', ...version }))).toBe(isOffered);
  });

  it.each([
    ['chat.apk', 'https://api.example/apk/chat/chat.apk'],
    ['https://api.example/other/chat.apk', 'https://api.example/other/chat.apk'],
    ['http://api.example/apk/chat/chat.apk', undefined],
    ['https://elsewhere.example/chat.apk', undefined],
    ['https://api.example:8443/chat.apk', undefined],
    ['//elsewhere.example/chat.apk', undefined],
    ['https://', undefined],
    ['', undefined],
  ])('with its package at "%s" is taken from %s', async (apkUrl, address) => {
    // Build 101 is newer than 100, so undefined can only mean that the address was refused. The
    // host includes the port, which is why 8443 fails.
    expect((await find({ apkUrl, versionCode: 101 }))?.apkUrl).toBe(address);
  });

  it.each([
    [false, false],
    [0, true],
    [undefined, true],
  ])('that calls itself mandatory with %s is: %s', async (mandatory, isMandatory) => {
    // JSON leaves out an undefined field, so that case tests a manifest without it.
    expect((await find({ apkUrl: 'chat.apk', versionCode: 101, mandatory }))?.mandatory).toBe(isMandatory);
  });
});
