/** The user's own values for the style tokens of the light and the dark theme. */

import type { UserTheme } from '../core/records/user';
import { asRecord } from '../core/text/values';
import type { ThemeMode } from './root-theme';
import { isShadow, shadowParts, THEME_FIELDS, type ThemeField } from './theme-fields';

const MAX_LENGTH = 180;
const COLOR = /^#(?:[\da-f]{6}|[\da-f]{8})$/i;

/** Keeps the valid values of a theme from any source. Nothing else reaches the page or the service. */
export function normalizeUserTheme(input: unknown): UserTheme {
  const { light, dark } = asRecord(input);
  return { version: 1, light: validValues(light), dark: validValues(dark) };
}

/** Sets the theme's tokens on an element and removes all others that a theme could have set there. */
export function applyUserTheme(element: HTMLElement, theme: unknown, mode: ThemeMode, enabled: boolean): void {
  const values = enabled ? normalizeUserTheme(theme)[mode] : {};
  for (const { token } of THEME_FIELDS) {
    const value = values[token] ?? ''; // Setting nothing removes the token.
    if (element.style.getPropertyValue(token) !== value) element.style.setProperty(token, value);
  }
}

/** Each text colour with the colour behind it. */
const GROUNDS = [
  ['--color-text-on-accent', '--color-accent'],
  ['--color-text-message-out', '--color-bg-message-out'],
] as const;
/** On lighter grounds, white has a contrast of less than 3:1. */
const LIGHT = 0.3;

/** Chooses white or black for texts whose ground the user has changed without setting a colour for the text. */
export function withReadableTexts(values: Record<string, string>): Record<string, string> {
  const chosen = GROUNDS.flatMap(([text, ground]) => {
    const color = values[ground];
    return color && !values[text] ? [[text, luminance(color) > LIGHT ? '#000000' : '#ffffff']] : [];
  });
  return { ...values, ...Object.fromEntries(chosen) };
}

/** The brightness of a colour as people see it, from 0 to 1. */
function luminance(color: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((start) => {
    const part = Number.parseInt(color.slice(start, start + 2), 16) / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function validValues(input: unknown): Record<string, string> {
  const values = asRecord(input);
  return Object.fromEntries(
    THEME_FIELDS.flatMap((field) => {
      const value = values[field.token];
      return typeof value === 'string' && value.length <= MAX_LENGTH && isValid(field, value)
        ? [[field.token, value]]
        : [];
    }),
  );
}

function isValid({ kind, choices }: ThemeField, value: string): boolean {
  switch (kind) {
    case 'color':
      return COLOR.test(value);
    case 'size':
      return THEME_FIELDS.some((field) => field.kind === 'size' && field.fallback === value);
    case 'font':
      return choices?.includes(value) ?? false;
    case 'shadow':
      return value === 'none' || (isShadow(value) && isModest(value));
  }
}

/** Limits the size of a shadow, so that it cannot darken the page. */
function isModest(value: string): boolean {
  const { x, y, blur, spread } = shadowParts(value);
  return Math.abs(x) <= 24 && Math.abs(y) <= 48 && blur <= 100 && Math.abs(spread) <= 24;
}
