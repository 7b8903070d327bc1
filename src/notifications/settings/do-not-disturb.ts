import { useSettingsStore } from '../../core/stores/settings-store';
import { isSwitchOn } from '../../core/stores/switches';

const HOUR_MS = 3_600_000;

/** How long notifications can be silenced. */
export const DND_OPTIONS: readonly { label: string; hours: number | null }[] = [
  { label: 'Выключить', hours: null },
  { label: '1 час', hours: 1 },
  { label: '8 часов', hours: 8 },
  { label: '1 день', hours: 24 },
  { label: '3 дня', hours: 72 },
  { label: '1 неделя', hours: 168 },
];

/** The end of a silence that begins now, in the form that the settings store. */
export const dndEnd = (hours: number | null, now = Date.now()): string | null =>
  hours === null ? null : new Date(now + hours * HOUR_MS).toISOString();

/** Whether the user wants to hear of messages now. An unreadable end of the silence silences nothing. */
export function areNoticesWanted(settings = useSettingsStore.getState().settings): boolean {
  const isQuiet = Date.parse(settings?.extendedSettings?.doNotDisturbUntil ?? '') > Date.now();
  return isSwitchOn('desktopNotifications', { settings }) && !isQuiet;
}

export const DND_OFF = 'Выключен';

/** The remaining time of the silence, rounded up to whole hours. */
export function formatDndRemaining(until: string | null | undefined, now = Date.now()): string {
  const end = Date.parse(until ?? '');
  if (!(end > now)) return DND_OFF;
  const hours = Math.ceil((end - now) / HOUR_MS);
  if (hours < 24) return `ещё ${hours} ч`;
  return `до ${new Date(end).toLocaleDateString('ru-RU', { day: 'numeric', month: 'short' })}`;
}
