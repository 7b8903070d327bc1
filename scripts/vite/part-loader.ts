import type { Plugin } from 'vite';

const LOADER = '/src/platform/browser/load-part.ts';
/** The module with the function that the build puts around every `import()`. */
const BUNDLERS_LOADER = '\0vite/preload-helper.js';

/** Loads the parts of the app with its own code, which can try again after a failure. */
export function partLoader(): Plugin {
  return {
    name: 'part-loader',
    enforce: 'pre',
    apply: 'build',
    config: () => ({
      build: {
        modulePreload: {
          polyfill: false,
          // By default, this list lacks the file of a part that consists of a single file.
          resolveDependencies: (file, files, { hostType }) =>
            hostType === 'js' && files.length === 0 ? [file] : files,
        },
      },
    }),
    load: (id) => (id === BUNDLERS_LOADER ? `export { loadPart as __vitePreload } from '${LOADER}';` : null),
  };
}
