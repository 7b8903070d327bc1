/** The user's own values for the style tokens of the light and the dark theme. */

import type { UserTheme } from '../core/records/user';
import { asRecord } from '../core/text/values';
import { READABLE_TOKENS, withReadableTexts } from './readable-texts';
import type { ThemeMode } from './root-theme';
import { isShadow, shadowParts, THEME_FIELDS, type ThemeField } from './theme-fields';

const TOKENS = [...THEME_FIELDS.map(({ token }) => token), ...READABLE_TOKENS];
const MAX_LENGTH = 180;
const COLOR = /^#(?:[\da-f]{6}|[\da-f]{8})$/i;

/** Keeps the valid values of a theme from any source. Nothing else reaches the page or the service. */
export function normalizeUserTheme(input: unknown): UserTheme {
  const { light, dark } = asRecord(input);
  return { version: 1, light: validValues(light), dark: validValues(dark) };
}

/** Sets the theme's tokens on an element and removes all others that a theme could have set there. */
export function applyUserTheme(element: HTMLElement, theme: unknown, mode: ThemeMode, enabled: boolean): void {
  const values = enabled ? withReadableTexts(normalizeUserTheme(theme)[mode], mode) : {};
  for (const token of TOKENS) {
    const value = values[token] ?? ''; // Setting nothing removes the token.
    if (element.style.getPropertyValue(token) !== value) element.style.setProperty(token, value);
  }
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
