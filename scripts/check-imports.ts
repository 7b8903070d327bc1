/** Part of `npm run lint`: imports in src/ go one way, so any area can be read knowing only those above it here. */

import { readdirSync, readFileSync } from 'node:fs';
import { posix } from 'node:path';

const AREAS = [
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
  'ui/hooks',
  'ui/controls',
  'ui/layers',
  'ui/menu',
  'ui/kit',
  'shell/carousel',
  'auth',
  'chats',
  'people',
  'link-pages',
  'stickers',
  'location',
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
  'notes',
  'feed/stories',
  'notifications',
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

/** Known to everybody: it imports nothing itself. */
const FREE_FOR_ALL = 'core/events';

const wrong = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .map((file) => file.replaceAll('\\', '/'))
  .filter((file) => /\.tsx?$/.test(file))
  .flatMap((file) =>
    importsOf(file)
      .filter((imported) => imported !== FREE_FOR_ALL && placeOf(imported) > placeOf(file))
      .map(
        (imported) =>
          `src/${file} imports ${imported}: ${areaOf(file) || 'an unlisted folder'} stands before ${areaOf(imported)}`,
      ),
  );

if (wrong.length > 0) {
  console.error(wrong.join('\n'));
  process.exitCode = 1;
}

/** The client's own files that a file imports, relative to src/. */
function importsOf(file: string): string[] {
  const code = readFileSync(`src/${file}`, 'utf8');
  const addresses = [...code.matchAll(/(?:from|import|import\() ?'(\..+?)'/g)].map(([, address = '']) => address);
  return addresses.map((address) => posix.join(posix.dirname(file), address));
}

/** The longest fitting name counts, so that composer/sending is not taken for composer. */
function areaOf(file: string): string {
  const fitting = AREAS.filter(
    (area) => file === area || file === area.replace(/\.\w+$/, '') || file.startsWith(`${area}/`),
  );
  return fitting.reduce((longest, area) => (area.length > longest.length ? area : longest), '');
}

function placeOf(file: string): number {
  return AREAS.indexOf(areaOf(file));
}
