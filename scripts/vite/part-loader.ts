import type { Plugin } from 'vite';

const LOADER = '/src/platform/load-part.ts';
/** The module whose function the build puts around every `import()`. */
const BUNDLERS_LOADER = '\0vite/preload-helper.js';

/** Lets the app load its parts by its own code, which can ask again for what has failed. */
export function partLoader(): Plugin {
  return {
    name: 'part-loader',
    enforce: 'pre',
    apply: 'build',
    config: () => ({
      build: {
        modulePreload: {
          polyfill: false,
          // Left out by default: the file of a part that consists of nothing else.
          resolveDependencies: (file, files, { hostType }) =>
            hostType === 'js' && files.length === 0 ? [file] : files,
        },
      },
    }),
    load: (id) => (id === BUNDLERS_LOADER ? `export { loadPart as __vitePreload } from '${LOADER}';` : null),
  };
}
