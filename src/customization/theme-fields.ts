/** The style tokens that a personal theme can change, with their names, descriptions and values. */

export interface ThemeField {
  /**
   * The full name of the custom property, which is also the key of the value in a stored theme.
   */
  token: string;
  label: string;
  description: string;
  /**
   * Decides how a value is checked in user-theme.ts, and where readThemeValues gets the value to
   * show.
   */
  kind: 'color' | 'size' | 'font' | 'shadow';
  /** Shown while the user has set no value; for sizes and fonts only. */
  fallback?: string;
  /** The possible values; for fonts only. */
  choices?: readonly string[];
}

export interface ShadowParts {
  x: number;
  y: number;
  blur: number;
  spread: number;
  color: string;
}

/**
 * Pixels, end of the token and label. The row 9.5 gives the token --font-size-9-5 with the
 * fallback 9.5px. Each size token accepts the fallback of any row, so a new row adds a choice to
 * all of them, and removing one makes stored values of that size invalid.
 */
const SIZES = [
  [9, '9', 'Минимальные подписи'],
  [9.5, '9-5', 'Минимальные подписи — промежуточный'],
  [11, 'xs', 'Мелкие подписи'],
  [11.5, '11-5', 'Мелкие подписи — промежуточный'],
  [12.5, 'sm', 'Компактный текст'],
  [13, 'md', 'Основной текст'],
  [13.5, '13-5', 'Основной текст — промежуточный'],
  [15, 'lg', 'Увеличенный текст'],
  [15.5, '15-5', 'Увеличенный текст — промежуточный'],
  [17, 'xl', 'Заголовки разделов'],
  [17.5, '17-5', 'Заголовки — промежуточный'],
  [23, 'xxl', 'Крупные заголовки'],
] as const;

/** Font sizes that a theme can choose from, in pixels. */
export const THEME_FONT_SIZES: readonly number[] = SIZES.map(([size]) => size);

/**
 * The order counts. Normalized themes list their tokens in this order, which lets isSameTheme
 * compare them as JSON. The shadows are matched by position with the built-in ones in
 * read-theme-values.ts, so they must stay sorted from the smallest to the largest.
 */
export const THEME_FIELDS: readonly ThemeField[] = [
  color('accent', 'Основной цвет', 'Кнопки, ссылки, активные вкладки и переключатели'),
  color('text-on-accent', 'Текст на основном цвете', 'Надписи и иконки на кнопках'),
  color('bg-canvas', 'Общий фон', 'Фон приложения и пространство под сообщениями'),
  color('bg-surface', 'Фон панелей', 'Список чатов, шапки, меню, окна и поля ввода'),
  color('text', 'Основной текст', 'Сообщения, названия и обычные иконки'),
  color('text-muted', 'Второстепенный текст', 'Подписи, время и подсказки в полях'),
  color('border', 'Разделители', 'Границы полей, карточек и панелей'),
  color('bg-scrim', 'Затемнение', 'Полупрозрачный фон под открытым окном'),
  color('bg-message-in', 'Входящие сообщения', 'Фон сообщений собеседника; автоматически следует фону панелей'),
  color('bg-message-out', 'Исходящие сообщения', 'Фон ваших сообщений; автоматически следует основному цвету'),
  color('text-message-out', 'Текст ваших сообщений', 'Надписи, ссылки и иконки в исходящих сообщениях'),
  color('accent-soft', 'Мягкий основной цвет', 'Выделение, реакции и полупрозрачные подложки'),
  color('neutral-soft', 'Мягкий нейтральный цвет', 'Наведение, нажатие, блоки кода и загрузка'),
  color('red-soft', 'Мягкий красный', 'Подложки ошибок и удаления'),
  color('orange-soft', 'Мягкий оранжевый', 'Подложки предупреждений'),
  color('green-soft', 'Мягкий зелёный', 'Подложки успешных действий'),

  ...SIZES.map(([size, suffix, label]): ThemeField => ({
    token: `--font-size-${suffix}`,
    label,
    description: `По умолчанию ${size} px`,
    kind: 'size',
    fallback: `${size}px`,
  })),

  font('body', 'Шрифт интерфейса', 'Текст, сообщения, поля и кнопки', [
    "'Open Sans', sans-serif",
    'system-ui, sans-serif',
    'Arial, sans-serif',
    'Georgia, serif',
  ]),
  font('mono', 'Моноширинный шрифт', 'Код и технические подписи', [
    "'JetBrains Mono', monospace",
    'monospace',
    "'Courier New', monospace",
  ]),

  shadow('xs', 'Небольшие элементы'),
  shadow('sm', 'Компактные окна'),
  shadow('md', 'Меню и карточки'),
  shadow('lg', 'Крупные панели'),
  shadow('xl', 'Модальные окна'),
];

/**
 * Only the blur cannot be negative. Both anchors matter: without the last one, a second shadow
 * could follow after a comma.
 */
const SHADOW =
  /^(-?\d+(?:\.\d+)?)px (-?\d+(?:\.\d+)?)px (\d+(?:\.\d+)?)px (-?\d+(?:\.\d+)?)px (#(?:[\da-f]{6}|[\da-f]{8}))$/i;

/** The parts of "<x>px <y>px <blur>px <spread>px <colour>". Any other text means no shadow. */
export function shadowParts(value: string): ShadowParts {
  // Without a match the list is empty and the defaults apply, so "none" gives zeros and a
  // transparent colour. Matched numbers are still strings here, hence the conversion below.
  const [, x = 0, y = 0, blur = 0, spread = 0, tint = '#00000000'] = SHADOW.exec(value) ?? [];
  return { x: Number(x), y: Number(y), blur: Number(blur), spread: Number(spread), color: tint };
}

/**
 * Checks the form only: "none" is false here, and the limits for offset, blur and spread are
 * applied in user-theme.ts.
 */
export const isShadow = (value: string): boolean => SHADOW.test(value);

/**
 * Has no fallback, because the browser calculates the colour that is shown.
 */
function color(suffix: string, label: string, description: string): ThemeField {
  return { token: `--color-${suffix}`, label, description, kind: 'color' };
}

/**
 * The first choice is also the default. Values are compared as whole strings, so a choice that is
 * spelled differently no longer matches what users have stored.
 */
function font(suffix: string, label: string, description: string, choices: readonly string[]): ThemeField {
  return { token: `--font-${suffix}`, label, description, kind: 'font', fallback: choices[0], choices };
}

/**
 * Has no fallback, because the built-in shadow depends on the mode.
 */
function shadow(suffix: string, label: string): ThemeField {
  return { token: `--shadow-${suffix}`, label, description: 'Смещение, размытие, размер и цвет тени', kind: 'shadow' };
}
