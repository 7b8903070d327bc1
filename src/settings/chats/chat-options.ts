/** The choices that the chats section offers. */

export const TIME_FORMAT_OPTIONS = [
  { value: '24', label: '24-часовой (14:30)' },
  { value: '12', label: '12-часовой (2:30 PM)' },
] as const;

/** The app icons for the phone's home screen. Each has a picture with the same name. */
export const APP_ICON_OPTIONS = [
  { value: 'standard', label: 'Стандарт' },
  { value: 'golden-sunset', label: 'Золотой закат' },
  { value: 'blue-lagoon', label: 'Голубая лагуна' },
  { value: 'universe', label: 'Вселенная' },
  { value: 'premium', label: 'Премиум' },
  { value: 'white-classics', label: 'Белая классика' },
] as const;

export type AppIcon = (typeof APP_ICON_OPTIONS)[number]['value'];

export const findAppIcon = (value: unknown): AppIcon | undefined =>
  APP_ICON_OPTIONS.find((option) => option.value === value)?.value;
