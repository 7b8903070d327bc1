import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { normalizePath, type Rolldown } from 'vite';

/** The parts that every visit loads by itself, soon after the chat list. */
const SOON = [
  'auth/scanner/QrScannerSheet.tsx',
  'calls/CallProvider.tsx',
  'chatlist/GlobalResults.tsx',
  'chatlist/new-chat/NewChatModal.tsx',
  'composer/sending/follow-connection.ts',
  'composer/sending/outbox-retry.ts',
  'contacts/friends/BirthdayBanner.tsx',
  'core/realtime/device-report.ts',
  'customization/UserThemeSync.tsx',
  'feed/stories/StoriesStrip.tsx',
  'notes/notes-session.ts',
  'notifications/broadcasts/BroadcastBanner.tsx',
  'notifications/delivery/push-upkeep.ts',
  'notifications/emergency/EmergencyAlerts.tsx',
  'notifications/messages/message-notices.ts',
  'notifications/messages/missed-rings.ts',
  'notifications/received/worker-events.ts',
  'notifications/service-notices/GlobalSystemNotices.tsx',
  'shell/FirstRunFlow.tsx',
  'shell/SidebarSectionsMenu.tsx',
  'shell/carousel/ScreensCarousel.tsx',
  'shell/startup/parts-ahead.ts',
  'stickers/preload-assets.ts',
  'ui/menu/ContextMenu.tsx',
  'upload/UploadWaitNotice.tsx',
];

const CHAT = ['chatlist/row/ChatAvatarPeek.tsx', 'conversation/Conversation.tsx'];

/**
 * Modules that come together share a file. Each file costs a request, and several milliseconds of work even when it is
 * tiny. By default, the build makes a separate file for every set of modules that the same parts need.
 */
export const partFiles: Rolldown.OutputOptions['codeSplitting'] = {
  groups: [
    { name: 'first', tags: ['$initial'], priority: 5 },
    { name: 'soon', test: isOneOf(SOON), priority: 4 },
    { name: 'chat', test: isOneOf(CHAT), priority: 3 },
    { name: 'controls', test: /\/src\/ui\//, priority: 2 },
    { name: 'phone', test: /@capacitor/, priority: 1 },
  ],
};

/** The imports of these modules are taken in as well. */
function isOneOf(names: string[]): (id: string) => boolean {
  const paths = new Set(names.map((name) => normalizePath(resolve('src', name))));
  const lost = [...paths].filter((path) => !existsSync(path));
  if (lost.length > 0) throw new Error(`Moved or removed: ${lost.join(', ')}`);
  return (id) => paths.has(id);
}
