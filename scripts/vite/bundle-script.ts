import { fileURLToPath } from 'node:url';
import { build, type Plugin, type ResolvedConfig, type Rolldown } from 'vite';

const ENTRY = 'virtual:entry';

/** Makes one self-contained classic script of an entry's source text, which may import modules of the client. */
export async function bundleScript(source: string, { root, define }: ResolvedConfig): Promise<string> {
  const entry: Plugin = {
    name: 'script-entry',
    resolveId: (id) => (id === ENTRY ? fileURLToPath(new URL(`file://${root}/${ENTRY}.ts`)) : null),
    load: (id) => (id.endsWith(`${ENTRY}.ts`) ? source : null),
  };
  const result = await build({
    root,
    define,
    configFile: false,
    publicDir: false,
    logLevel: 'warn',
    plugins: [entry],
    build: { write: false, target: 'es2022', rolldownOptions: { input: ENTRY, output: { format: 'iife' } } },
  });
  const [output] = [result].flat() as Rolldown.RolldownOutput[];
  return output?.output[0].code.trim() ?? '';
}
