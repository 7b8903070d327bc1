/*
 * Shows the system settings of a phone as switches: one that sums up readiness for full-screen
 * alerts, then one for each single access. The card keeps no state of its own; it draws what
 * usePermissions has read and hands presses back to it. The first switch asks for the next thing
 * still missing, so several presses may be needed before it turns on, while the others each deal
 * with their own access.
 */
import { isAndroidApp } from '../../platform/app-kind';
import { Card } from '../../ui/controls/Card';
import { SwitchRow } from '../../ui/controls/Rows';
import { StatusNote } from '../../ui/controls/StatusNote';
import type { IconName } from '../../ui/look/TCIcon';
import type { SystemAccessName } from './permission-states';
import { isReadyForEmergency } from './request-permissions';
import type { Permissions } from './use-permissions';

interface AccessRow {
  name: SystemAccessName;
  icon: IconName;
  label: string;
  description: string;
  granted: string;
}

/**
 * Kept apart from the Android list because the battery row appears on every phone. This matches
 * readSystemStates, which reads only the battery access outside Android; a row for an unread
 * access would stay disabled at its checking text.
 */
const BATTERY: AccessRow = {
  name: 'battery',
  icon: 'settings',
  label: 'Без ограничений батареи',
  description:
    'Снижает задержки уведомлений и геопозиции в фоне. Дополнительные ограничения производителя настраиваются в системе.',
  granted: 'Ограничение батареи Android снято',
};

/**
 * The emergency channel has no row here. Only the first switch of the card reports and requests
 * it.
 */
const ANDROID_ACCESSES: readonly AccessRow[] = [
  {
    name: 'fullScreen',
    icon: 'warn',
    label: 'Экран поверх блокировки',
    description: 'Необходимо для аудио и видео звонков, даже когда телефон заблокирован',
    granted: 'Разрешено · full-screen включен',
  },
  {
    name: 'doNotDisturb',
    icon: 'bell',
    label: 'Звук в режиме «Не беспокоить»',
    description: 'Даёт право обходить DND, чтобы звук Таво.Чат не глушился системным тихим режимом.',
    granted: 'Разрешено · звук не глушится',
  },
];

/** The system settings of a phone that let calls and alerts through while the app is closed. */
export function SystemAccessCard({ permissions }: { permissions: Permissions }) {
  const { states, system, busyKey, prepareForEmergency, requestAccess } = permissions;
  const isReady = isReadyForEmergency(states, system);
  // Only a strict false selects the channel text. While the channel is still unread the value is
  // undefined and the general text is shown.
  const missing =
    system.emergencyChannel === false
      ? 'Включите аварийный канал и всплывающие уведомления в его настройках'
      : 'Нужно включить системные доступы ниже';
  return (
    <Card>
      <SwitchRow
        icon="warn"
        tone={isReady ? 'green' : 'neutral'}
        title="Полноэкранный экран Таво.Чат"
        note={
          <StatusNote
            text="Полноэкранный сигнал, аудио- и видео-звонок, фоновая доставка уведомления."
            status={isReady ? 'Готово' : missing}
            tone={isReady ? 'good' : 'bad'}
          />
        }
        on={isReady}
        disabled={busyKey === 'emergency-core'}
        onChange={() => void prepareForEmergency()}
      />
      {[BATTERY, ...(isAndroidApp() ? ANDROID_ACCESSES : [])].map(({ name, icon, label, description, granted }) => {
        // Three values matter here. With { battery: true, fullScreen: false } the battery row is
        // on, the full-screen row is off but can be pressed, and doNotDisturb, still undefined, is
        // disabled.
        const isGranted = system[name];
        return (
          <SwitchRow
            key={name}
            icon={icon}
            tone={isGranted ? 'green' : 'neutral'}
            title={label}
            note={<StatusNote text={description} {...statusOf(isGranted, granted)} />}
            on={isGranted === true}
            disabled={isGranted === undefined || busyKey === name}
            onChange={() => void requestAccess(name)}
          />
        );
      })}
    </Card>
  );
}

function statusOf(isGranted: boolean | undefined, granted: string): { status: string; tone?: 'good' | 'bad' } {
  // Must come before the truth test below, which would otherwise show an unread access as refused.
  if (isGranted === undefined) return { status: 'Проверка...' };
  return isGranted ? { status: granted, tone: 'good' } : { status: 'Не разрешено · нажмите «Разрешить»', tone: 'bad' };
}
