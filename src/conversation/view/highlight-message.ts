const LIGHT = { background: 'color-mix(in srgb, var(--color-accent) 28%, transparent)', borderRadius: '12px' };
const DARK = { background: 'transparent', borderRadius: '12px' };
/** Twice up and down, in shares of the whole time. */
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

/** Lets the row of a message light up. */
export function highlightMessage(row: HTMLElement): void {
  if (!row.getAnimations().some(({ id }) => id === FLASH.id)) row.animate(FLASHES, FLASH);
}
