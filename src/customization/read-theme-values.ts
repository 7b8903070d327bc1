import type { ThemeMode } from './root-theme';
import { THEME_FIELDS } from './theme-fields';
import { applyUserTheme } from './user-theme';

/** The built-in shadows, from the smallest to the largest: offset, blur, and darkness in percent. */
const SHADOWS = [
  { y: 1, blur: 3, light: 6, dark: 28 },
  { y: 2, blur: 8, light: 8, dark: 36 },
  { y: 4, blur: 20, light: 10, dark: 46 },
  { y: 8, blur: 40, light: 13, dark: 56 },
  { y: 16, blur: 60, light: 16, dark: 66 },
];

const SHADOW_TOKENS = THEME_FIELDS.filter(({ kind }) => kind === 'shadow').map(({ token }) => token);

/** The value that every token has in a theme with these changes. Colours have the form that the browser calculates. */
export function readThemeValues(mode: ThemeMode, overrides: Record<string, string> = {}): Record<string, string> {
  const probe = createProbe(mode, overrides);
  try {
    const readColor = createColorReader(probe);
    return Object.fromEntries(
      THEME_FIELDS.map(({ token, kind, fallback = '' }) => {
        if (kind === 'color') return [token, readColor(token)];
        return [token, overrides[token] ?? (kind === 'shadow' ? defaultShadow(token, mode) : fallback)];
      }),
    );
  } finally {
    probe.remove();
  }
}

/** An element with the given theme, whichever theme the page has. */
function createProbe(mode: ThemeMode, overrides: Record<string, string>): HTMLElement {
  const probe = document.createElement('div');
  Object.assign(probe.dataset, { theme: mode, themePreset: 'user' });
  Object.assign(probe.style, { position: 'fixed', visibility: 'hidden', pointerEvents: 'none', colorScheme: mode });
  applyUserTheme(probe, { [mode]: overrides }, mode, true);
  document.body.append(probe);
  return probe;
}

/** Styles can mix colours and make them transparent, so a colour is painted and then read from the canvas. */
function createColorReader(probe: HTMLElement): (token: string) => string {
  const child = probe.appendChild(document.createElement('i'));
  const canvas = document.createElement('canvas');
  canvas.width = 1;
  canvas.height = 1;
  const context = canvas.getContext('2d', { willReadFrequently: true });
  return (token) => {
    if (!context) return '#000000ff';
    child.style.color = `var(${token})`;
    context.clearRect(0, 0, 1, 1);
    context.fillStyle = getComputedStyle(child).color;
    context.fillRect(0, 0, 1, 1);
    return `#${Array.from(context.getImageData(0, 0, 1, 1).data, toHexByte).join('')}`;
  };
}

function defaultShadow(token: string, mode: ThemeMode): string {
  const shadow = SHADOWS[SHADOW_TOKENS.indexOf(token)];
  return shadow
    ? `0px ${shadow.y}px ${shadow.blur}px 0px #000000${toHexByte(Math.round(shadow[mode] * 2.55))}`
    : 'none';
}

export const toHexByte = (value: number): string => value.toString(16).padStart(2, '0');
