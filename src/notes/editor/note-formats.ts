import { type AnyExtension, type Attributes, Mark } from '@tiptap/core';
import StarterKit from '@tiptap/starter-kit';

/** Everything that a note can contain. The editor drops all other tags and attributes, wherever the text comes from. */
export const createNoteFormats = (): AnyExtension[] => [
  StarterKit.extend({
    addExtensions() {
      return this.parent?.().map(withPlainLinks) ?? [];
    },
  }).configure({ link: { openOnClick: false } }),
];

/** Links keep only their address. With a class of the app, somebody else's link could cover the whole screen. */
function withPlainLinks(format: AnyExtension): AnyExtension {
  if (!(format instanceof Mark) || format.name !== 'link') return format;
  return format.extend({
    addAttributes() {
      const { href }: Attributes = this.parent?.() ?? {};
      return { href };
    },
  });
}
