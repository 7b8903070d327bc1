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
    const child = probe.appendChild(document.createElement('i'));
    const readColor = (token: string) => {
      child.style.color = `var(${token})`;
      return toHexColor(getComputedStyle(child).color);
    };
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

/** Browsers write calculated colours as "rgba(0, 117, 255, 0.1)", and mixed ones as "color(srgb 0 0.43 0.94 / 0.1)". */
function toHexColor(calculated: string): string {
  const [red = 0, green = 0, blue = 0, alpha = 1] = (calculated.match(/[\d.]+(?:e-\d+)?/g) ?? []).map(Number);
  const scale = calculated.startsWith('color') ? 255 : 1;
  const bytes = [red * scale, green * scale, blue * scale, alpha * 255];
  return `#${bytes.map((value) => toHexByte(Math.round(value))).join('')}`;
}

function defaultShadow(token: string, mode: ThemeMode): string {
  const shadow = SHADOWS[SHADOW_TOKENS.indexOf(token)];
  return shadow
    ? `0px ${shadow.y}px ${shadow.blur}px 0px #000000${toHexByte(Math.round(shadow[mode] * 2.55))}`
    : 'none';
}

export const toHexByte = (value: number): string => value.toString(16).padStart(2, '0');
