// The frame can only be seen with forced colours, which take the background away.
const LIGHT = { background: 'var(--flash)', borderRadius: '12px', outline: '3px solid transparent' };
const DARK = { background: 'transparent', borderRadius: '12px', outline: '0 solid transparent' };
/** Two flashes. The offsets are shares of the whole duration. */
const FLASHES: Keyframe[] = [
  DARK,
  { ...LIGHT, offset: 0.17 },
  { ...LIGHT, offset: 0.23 },
  { ...DARK, offset: 0.4 },
  { ...DARK, offset: 0.46 },
  { ...LIGHT, offset: 0.63 },
  { ...LIGHT, offset: 0.69 },
  { ...DARK, offset: 0.86 },
  DARK,
];
const FLASH = { id: 'highlighted-message', duration: 1300 };

/** Highlights the row of a message for a moment. */
export function highlightMessage(row: HTMLElement): void {
  if (!row.getAnimations().some(({ id }) => id === FLASH.id)) row.animate(FLASHES, FLASH);
}
