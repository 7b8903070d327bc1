/*
 * Turns the state and the length of a call into text for the user, from the arguments alone.
 */
import { entryOf } from '../core/text/values';
import type { CallPhase, CallSession } from './call-store';

/**
 * The phases left out are handled before this table is read. A new CallPhase does not compile
 * until it has a text here.
 */
const PHASES: Record<Exclude<CallPhase, 'incoming' | 'active' | 'ended'>, string> = {
  outgoing: 'Вызываем…',
  connecting: 'Соединяем…',
  reconnecting: 'Восстанавливаем соединение…',
  error: 'Не удалось продолжить звонок',
};

const ENDS: Record<string, string> = {
  busy: 'Собеседник занят',
  declined: 'Звонок отклонён',
  timeout: 'Нет ответа',
  missed: 'Пропущенный звонок',
  cancelled: 'Вызов отменён',
  replaced: 'Звонок принят на другом устройстве',
};

/** The state of a call as a text. */
export function callStatusText({ phase, kind, endReason }: CallSession): string {
  const isVideo = kind === 'video';
  if (phase === 'incoming') return isVideo ? 'Входящий видеозвонок' : 'Входящий звонок';
  if (phase === 'error' && endReason === 'unavailable') return 'Не удалось позвонить';
  if (phase === 'active') return isVideo ? 'Видеозвонок' : 'Голосовой звонок';
  return phase === 'ended' ? (entryOf(ENDS, endReason) ?? 'Звонок завершён') : PHASES[phase];
}

/** For example "04:38". From one hour on "1:04:38". */
export function formatCallDuration(seconds: number): string {
  // 3878 seconds give 64 % 60 = 4 minutes, 38 seconds and 1 hour: "1:04:38". The seconds must be
  // whole, as a fraction would show up in the text.
  const parts = [Math.floor(seconds / 60) % 60, seconds % 60].map((part) => String(part).padStart(2, '0'));
  const hours = Math.floor(seconds / 3600);
  return (hours > 0 ? [hours, ...parts] : parts).join(':');
}
