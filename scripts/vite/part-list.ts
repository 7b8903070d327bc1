import type { Plugin, Rolldown } from 'vite';

const FILE = 'assets/parts.json';

/** What people most often press after a while of reading. Its files are fetched first. */
const USED_MOST = [
  'upload/queue-operations.ts',
  'composer/attaching/PendingAttachmentsTray.tsx',
  'composer/attaching/AttachmentViews.tsx',
  'composer/recording/VoiceRecorder.tsx',
  'conversation/overlays/ForwardModal.tsx',
  'conversation/overlays/ConversationDialogs.tsx',
  'message/delete-messages.ts',
  'conversation/search/ConversationSearchBar.tsx',
  'shell/NotesScreens.tsx',
  'shell/SettingsScreen.tsx',
];

/** Most browsers do not need these, or only while they have a network. */
const UNNEEDED = /\/node_modules\/(?:@capacitor|@firebase|mediabunny)\//;

/** Lists the files that load after a press, the most used and the smallest first. */
export function partList(): Plugin {
  return {
    name: 'part-list',
    generateBundle(_options, bundle) {
      /** The files that a chunk needs: its own, its styles, and those of the chunks that it imports. */
      const filesOf = (name: string, found = new Set<string>()): Set<string> => {
        const chunk = bundle[name];
        if (chunk?.type !== 'chunk' || found.has(name)) return found;
        for (const file of [name, ...(chunk.viteMetadata?.importedCss ?? [])]) found.add(file);
        for (const imported of chunk.imports) filesOf(imported, found);
        return found;
      };
      const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
      const chunkOf = (name: string): Rolldown.OutputChunk => {
        const chunk = chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith(`/src/${name}`)));
        if (!chunk) throw new Error(`Moved or removed: ${name}`);
        return chunk;
      };

      const bySize = chunks.toSorted((a, b) => a.code.length - b.code.length);
      const ordered = [...USED_MOST.map(chunkOf), ...bySize].flatMap(({ fileName }) => [...filesOf(fileName)]);
      const loadedFirst = chunks.filter(({ isEntry }) => isEntry).flatMap(({ fileName }) => [...filesOf(fileName)]);
      const unneeded = chunks.filter(({ moduleIds }) => moduleIds.some((id) => UNNEEDED.test(id)));
      const leftOut = new Set([...loadedFirst, ...unneeded.map(({ fileName }) => fileName)]);
      const files = [...new Set(ordered)].filter((name) => !leftOut.has(name));
      this.emitFile({ type: 'asset', fileName: FILE, source: JSON.stringify(files) });
    },
  };
}
