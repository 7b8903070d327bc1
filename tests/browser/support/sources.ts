import type { BrowserContext } from '@playwright/test';

/** The address of the development server, which all tests share. */
export const SOURCES_URL = process.env.SOURCES_URL ?? '';

const FOLDERS = ['src', 'tests', 'node_modules'];
const IMPORTS = Object.fromEntries(FOLDERS.map((folder) => [`/${folder}/`, `${SOURCES_URL}/${folder}/`]));

const EMPTY_PAGE = `<!doctype html>
<script type="importmap">${JSON.stringify({ imports: IMPORTS })}</script>
<script>__APP_VERSION__ = '2.0.0'; __APP_BUILD__ = '7'; __BUILD_DATE__ = ''</script>
<script type="module">
  import { addMissingFunctions } from '/src/platform/browser/missing-functions.ts';
  addMissingFunctions();
</script>`;

/** Puts an empty page at the root of a server. The page can import source files: `import('/src/core/session.ts')`. */
export async function serveEmptyPage(context: BrowserContext, url: string): Promise<void> {
  // The browser takes the test's own page for a page of the internet, which may not read from this machine. Older ones
  // know no such rule.
  await context.grantPermissions(['local-network-access']).catch(() => {});
  await context.route(`${url}/`, (route) => route.fulfill({ contentType: 'text/html', body: EMPTY_PAGE }));
}
