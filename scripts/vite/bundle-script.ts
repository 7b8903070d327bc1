import { join } from 'node:path';
import { build, type Plugin, type ResolvedConfig, type Rolldown } from 'vite';

/** Bundles a source text into one classic script. The text may import modules of the client. */
export async function bundleScript(source: string, { root, define }: ResolvedConfig): Promise<string> {
  const entry = join(root, 'entry.ts'); // This file does not exist: the text is its content.
  const provideEntry: Plugin = {
    name: 'script-entry',
    resolveId: (id) => (id === entry ? id : null),
    load: (id) => (id === entry ? source : null),
  };
  const result = await build({
    root,
    define,
    configFile: false,
    publicDir: false,
    logLevel: 'warn',
    plugins: [provideEntry],
    build: { write: false, target: 'es2022', rolldownOptions: { input: entry, output: { format: 'iife' } } },
  });
  const [output] = [result].flat() as Rolldown.RolldownOutput[];
  return output?.output[0].code.trim() ?? '';
}
