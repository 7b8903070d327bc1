/** Made by `scripts/vite/emoji-data.ts`. */
declare module 'virtual:emoji-data' {
  // All importers share this one array, so nobody may change it.
  const categories: readonly { id: string; emojis: readonly { unified: string; words: string }[] }[];
  export default categories;
}
