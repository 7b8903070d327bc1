/**
 * Part of `npm run lint`: imports in src/ go in one direction. To understand an area, you need to know only the areas
 * above it in this list. Requests to the service must be in files named `*-api.ts`, where developers of screens look
 * for them.
 */

import { readdirSync, readFileSync } from 'node:fs';
import { posix } from 'node:path';

const AREAS = [
  'hosts.ts',
  'config.ts',
  'platform',
  'core',
  'core/text',
  'core/records',
  'core/account',
  'core/stores',
  'core/connection',
  'core/cache',
  'core/api',
  'core/secret',
  'core/realtime',
  'ui',
  'ui/look',
  'ui/focus',
  'ui/hooks',
  'ui/controls',
  'ui/layers',
  'ui/menu',
  'ui/kit',
  'shell/carousel',
  'location',
  'auth',
  'chats',
  'people',
  'link-pages',
  'stickers',
  'composer/sending',
  'upload',
  'polls',
  'business',
  'message',
  'message/media',
  'message/text',
  'message/audio',
  'message/viewer',
  'message/bodies',
  'message/bubble',
  'calls',
  'contacts/friends',
  'composer',
  'notes/saving',
  'notes/editor',
  'notes/list',
  'notes',
  'feed/stories',
  'notifications/push-content',
  'notifications',
  'notifications/broadcasts',
  'notifications/service-notices',
  'notifications/emergency',
  'notifications/received',
  'notifications/delivery',
  'notifications/inbox',
  'notifications/settings',
  'notifications/messages',
  'notifications/register.ts',
  'service-worker',
  'group-settings/labels',
  'group-settings/statistics',
  'group-settings',
  'chatlist/gestures',
  'chatlist/row',
  'chatlist/new-chat',
  'chatlist',
  'conversation/conversation-api.ts',
  'conversation/history',
  'conversation/view',
  'conversation/scroll',
  'conversation/list',
  'conversation/export',
  'conversation/header',
  'conversation/actions',
  'conversation',
  'profile',
  'contacts',
  'feed',
  'bots',
  'customization',
  'services',
  'devtools',
  'settings',
  'shell',
  'main.tsx',
];

/** Every area may import this file, because it imports nothing. */
const FREE_FOR_ALL = 'core/events';

/** The service worker runs without a page. This also counts for what it shares with the pages. */
const WITHOUT_PAGE = /^(?:service-worker|notifications\/push-content)\//;
/** What they may import besides each other, because it needs no page either. */
const NEEDS_NO_PAGE =
  /^(?:config$|platform\/(?:browser\/missing-functions|push-recipient)$|core\/(?:text\/|is-recent$|cache\/media-space$)|notes\/saving\/last-words$)/;

/** The modules that send requests to the service. */
const CLIENTS = ['socket-request', 'request', 'api-fetch', 'api-client', 'service-client'].map(
  (name) => `core/api/${name}`,
);
/** Files that may use or replace these modules. */
const MAY_ASK = /^core\/|-api\.ts$|\.test\.tsx?$/;

const wrong = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .map((file) => file.replaceAll('\\', '/'))
  .filter((file) => /\.tsx?$/.test(file))
  .flatMap((file) => importsOf(file).map((imported) => ({ file, imported, fault: findFault(file, imported) })))
  .filter(({ fault }) => fault)
  .map(({ file, imported, fault }) => `src/${file} imports ${imported}: ${fault}`);

if (wrong.length > 0) {
  console.error(wrong.join('\n'));
  process.exitCode = 1;
}

function findFault(file: string, imported: string): string | undefined {
  if (WITHOUT_PAGE.test(file) && !WITHOUT_PAGE.test(imported) && !NEEDS_NO_PAGE.test(imported)) {
    return 'the service worker runs without a page';
  }
  if (imported === FREE_FOR_ALL) return undefined;
  if (CLIENTS.includes(imported) && !MAY_ASK.test(file)) return 'requests stand in files named *-api.ts';
  if (placeOf(imported) <= placeOf(file)) return undefined;
  return `${areaOf(file) || 'an unlisted folder'} stands before ${areaOf(imported)}`;
}

/** The files in src/ that a file imports, relative to src/. */
function importsOf(file: string): string[] {
  const code = readFileSync(`src/${file}`, 'utf8');
  const addresses = [...code.matchAll(/(?:from|import|import\() ?'(\..+?)'/g)].map(([, address = '']) => address);
  return addresses.map((address) => posix.join(posix.dirname(file), address));
}

/** The longest matching name counts, so that composer/sending is not taken for composer. */
function areaOf(file: string): string {
  const fitting = AREAS.filter(
    (area) => file === area || file === area.replace(/\.\w+$/, '') || file.startsWith(`${area}/`),
  );
  return fitting.reduce((longest, area) => (area.length > longest.length ? area : longest), '');
}

function placeOf(file: string): number {
  return AREAS.indexOf(areaOf(file));
}
