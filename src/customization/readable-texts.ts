/** Keeps texts readable when the user changes only the colour behind them, and tints the grounds in the user's accent. */

import type { ThemeMode } from './root-theme';

/** Red, green and blue from 0 to 1. */
type Color = readonly number[];

/** A coloured text: its hue, and the share of the hue when it is mixed with black in the light or white in the dark theme. */
type Ink = Record<ThemeMode, number> & { hue: string };

const BLACK = '#000000';
const WHITE = '#ffffff';

/** The colours that apply until the user changes them. */
const BUILT_IN = {
  light: { text: '#17162f', muted: '#5a6279', surface: WHITE, canvas: '#eff2f9' },
  dark: { text: '#eceef5', muted: '#9aa3b6', surface: '#181b22', canvas: '#0f1115' },
} as const;
const ACCENT_INK: Ink = { hue: '#0075ff', light: 0.82, dark: 0.56 };
const OTHER_INKS: Record<string, Ink> = {
  '--color-red-ink': { hue: '#ff2525', light: 0.76, dark: 0.62 },
  '--color-green-ink': { hue: '#00a500', light: 0.74, dark: 0.72 },
  '--color-orange-ink': { hue: '#ff7700', light: 0.63, dark: 0.76 },
  '--color-purple-ink': { hue: '#803bd5', light: 0.94, dark: 0.52 },
};
/** Buttons are a little darker than the accent. */
const BUTTON_SHARE = 0.94;

/** These replace the colours of the panels in incoming messages. */
const MESSAGE_IN = {
  text: '--color-text-message-in',
  muted: '--color-text-message-in-muted',
  ink: '--color-text-message-in-ink',
} as const;
const INK = '--color-accent-ink';
/** The tokens that no user sets by hand. */
export const READABLE_TOKENS: readonly string[] = [INK, ...Object.keys(OTHER_INKS), ...Object.values(MESSAGE_IN)];

const READABLE = 4.5;
/** Coloured texts, and those of messages, also stand on a tint of the accent, which takes away some contrast. */
const READABLE_ON_TINT = 5.2;

/**
 * Adds a colour for each text that could not be read any more, and a tint of the accent for soft grounds. The colours that the
 * user has chosen stay.
 */
export function withReadableTexts(own: Record<string, string>, mode: ThemeMode): Record<string, string> {
  const values = { ...own };
  const builtIn = BUILT_IN[mode];
  const canvas = readColor(own['--color-bg-canvas'] ?? builtIn.canvas);
  const surface = readColor(own['--color-bg-surface'] ?? builtIn.surface, canvas);
  const accent = own['--color-accent'] ?? ACCENT_INK.hue;
  const accentInk = { ...ACCENT_INK, hue: accent };

  /** Returns the colour that the text has in the end. */
  const keepReadable = (token: string, usual: string, ground: Color, least = READABLE): string => {
    const color = own[token] ?? usual;
    if (own[token] || contrast(readColor(color), ground) >= least) return color;
    return (values[token] = readableOn(ground));
  };
  const keepInkReadable = (token: string, { hue, [mode]: usualShare }: Ink, ground: Color) => {
    const isReadable = (color: Color, share: number, end: Color) =>
      contrast(mix(color, share, end), ground) >= READABLE_ON_TINT;
    if (isReadable(readColor(hue, ground), usualShare, readColor(mode === 'light' ? BLACK : WHITE))) return;
    const opaque = readColor(hue.slice(0, 7));
    const end = readColor(readableOn(ground));
    const share = [0.8, 0.6, 0.4, 0.2].find((one) => isReadable(opaque, one, end)) ?? 0;
    values[token] = writeColor(mix(opaque, share, end));
  };

  const text = keepReadable('--color-text', builtIn.text, surface);
  const muted = keepReadable('--color-text-muted', builtIn.muted, surface);
  keepInkReadable(INK, accentInk, surface);
  for (const [token, ink] of Object.entries(OTHER_INKS)) keepInkReadable(token, ink, surface);
  // The same texts also stand beside the panels.
  const isCanvasUnfit = contrast(readColor(muted), canvas) < READABLE;
  if (own['--color-bg-surface'] && !own['--color-bg-canvas'] && isCanvasUnfit) {
    const end = readableOn(surface) === WHITE ? BLACK : WHITE;
    values['--color-bg-canvas'] = writeColor(mix(surface, 0.85, readColor(end)));
  }

  // Style sheets cannot mix it in every browser.
  if (own['--color-accent']) {
    const [share, opacity] = mode === 'light' ? [1, 10] : [0.82, 20];
    const tint = mix(readColor(accent.slice(0, 7)), share, readColor(WHITE));
    const accentOpacity = Number.parseInt(accent.slice(7) || 'ff', 16) / 255;
    values['--color-accent-soft'] ??= writeColor(tint, ` / ${Math.round(opacity * accentOpacity)}%`);
  }

  const button = mix(readColor(accent, canvas), BUTTON_SHARE, readColor(BLACK));
  const onAccent = keepReadable('--color-text-on-accent', WHITE, button);
  const messageOut = own['--color-bg-message-out'];
  if (messageOut) keepReadable('--color-text-message-out', onAccent, readColor(messageOut, canvas), READABLE_ON_TINT);

  const messageIn = own['--color-bg-message-in'];
  if (messageIn) {
    const ground = readColor(messageIn, canvas);
    keepReadable(MESSAGE_IN.text, text, ground, READABLE_ON_TINT);
    keepReadable(MESSAGE_IN.muted, muted, ground);
    keepInkReadable(MESSAGE_IN.ink, accentInk, ground);
  }
  return values;
}

/** A transparent colour is mixed with what lies behind it. */
function readColor(color: string, behind: Color = []): Color {
  const [red = 0, green = 0, blue = 0, alpha = 1] = (color.slice(1).match(/../g) ?? []).map(
    (part) => Number.parseInt(part, 16) / 255,
  );
  return mix([red, green, blue], alpha, behind);
}

const writeColor = (color: Color, opacity = ''): string =>
  `rgb(${color.map((part) => Math.round(part * 255)).join(' ')}${opacity})`;

const mix = (one: Color, share: number, other: Color): Color =>
  one.map((part, index) => part * share + (other[index] ?? 0) * (1 - share));

const readableOn = (ground: Color): string =>
  contrast(readColor(WHITE), ground) > contrast(readColor(BLACK), ground) ? WHITE : BLACK;

/** From 1 for equal colours to 21 for black and white. */
function contrast(one: Color, other: Color): number {
  const [darker = 0, lighter = 0] = [luminance(one), luminance(other)].toSorted((a, b) => a - b);
  return (lighter + 0.05) / (darker + 0.05);
}

/** The brightness of a colour as people see it, from 0 to 1. */
function luminance(color: Color): number {
  const [red = 0, green = 0, blue = 0] = color.map((part) =>
    part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4,
  );
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
