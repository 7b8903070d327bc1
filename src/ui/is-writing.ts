/** Whether a key writes a letter, or begins one: an accent, or a word of an input method. Pasting writes, too. */
export function isWriting(event: KeyboardEvent): boolean {
  const isShortcut = (event.ctrlKey || event.metaKey) && !event.getModifierState('AltGraph');
  if (isShortcut) return event.code === 'KeyV' && !event.altKey;
  return [...event.key].length === 1 || event.key === 'Dead' || event.key === 'Process';
}
