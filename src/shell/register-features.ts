/*
 * Runs the start-up steps one after another: first the general hooks for errors, user acts,
 * requests, focus and locks, then the registration of each feature. The steps are not guarded, so
 * if one throws, those after it do not run.
 */
import { installFetchLogHooks } from '../core/api/fetch-log-hooks';
import { registerAuth } from '../auth/register';
import { registerComposer } from '../composer/register';
import { registerSending } from '../composer/sending/register';
import { captureUncaughtErrors } from '../core/stores/error-capture';
import { duringSession } from '../core/session-work';
import { watchUser } from '../core/user-acts';
import { clearOldExports } from '../conversation/export/old-exports';
import { registerLocation } from '../location/register';
import { registerNotifications } from '../notifications/register';
import { registerNotes } from '../notes/register';
import { isAndroidApp } from '../platform/app-kind';
import { lendLocksWhileAway } from '../platform/browser/page-locks';
import { registerSettings } from '../settings/register';
import { registerStickers } from '../stickers/register';
import { registerUploads } from '../upload/register';
import { keepFocus } from '../ui/focus/lost-focus';
import { watchBlocks } from './blocks';

/** Connects all features with the lower layers that call them. Runs once on every page, before the first rendering. */
export function registerFeatures(): void {
  captureUncaughtErrors();
  watchUser();
  installFetchLogHooks();
  keepFocus();
  lendLocksWhileAway();
  registerAuth();
  registerSending();
  registerUploads();
  registerComposer();
  registerLocation();
  registerSettings();
  registerStickers();
  registerNotifications();
  registerNotes();
  clearOldExports();
  watchBlocks();
  // The import stands inside the callback, so the widget code is requested only when the callback
  // runs, and this line never requests it outside the Android app. The callback resolves with the
  // function itself and does not call it.
  if (isAndroidApp()) duringSession(async () => (await import('./native-widgets')).syncNativeWidgets);
}
