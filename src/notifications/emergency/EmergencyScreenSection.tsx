import { useCallback, useEffect, useState } from 'react';
import { onReturn } from '../../core/on-return';
import {
  checkFullScreenIntentWithRetry,
  checkNativeBatteryOptimization,
  checkNativeNotificationPolicyAccess,
  requestNativeBatteryOptimizationExemption,
  requestNativeFullScreenIntent,
  requestNativeNotificationPolicyAccess,
} from '../../platform/phone/android-access';
import { isAndroidApp, isNativeApp } from '../../platform/app-kind';
import { checkPermission, requestPermission } from '../../platform/browser/permissions';
import { Btn } from '../../ui/controls/Btn';
import { Card } from '../../ui/controls/Card';
import { Row } from '../../ui/controls/Rows';
import { StatusNote } from '../../ui/controls/StatusNote';
import type { IconName } from '../../ui/look/TCIcon';
import styles from './EmergencyScreenSection.module.css';

type NeedName = 'fullscreen' | 'notifications' | 'policy' | 'battery';

interface Need {
  name: NeedName;
  icon: IconName;
  label: string;
  text: string;
  check: () => Promise<boolean>;
  request: () => Promise<unknown>;
}

/** The permissions that let an alert reach the user in time. */
const NEEDS: readonly Need[] = [
  {
    name: 'fullscreen',
    icon: 'warn',
    label: 'Full-screen intent',
    text: 'Позволяет открыть экран ЧП поверх блокировки на Android 14+ после ручного разрешения пользователя.',
    check: checkFullScreenIntentWithRetry,
    request: requestNativeFullScreenIntent,
  },
  {
    name: 'notifications',
    icon: 'bell',
    label: 'Уведомления',
    text: 'Нужны, чтобы FCM data-push дошел до приложения и поднял аварийный экран.',
    check: async () => (await checkPermission('notifications')) === 'granted',
    request: () => requestPermission('notifications'),
  },
  {
    name: 'policy',
    icon: 'headphone',
    label: 'Сирена в режиме “Не беспокоить”',
    text: 'Доступ к политике уведомлений нужен, чтобы аварийный канал мог обходить DND.',
    check: checkNativeNotificationPolicyAccess,
    request: requestNativeNotificationPolicyAccess,
  },
  {
    name: 'battery',
    icon: 'refresh',
    label: 'Фоновая доставка',
    text: 'Исключение из оптимизации батареи снижает шанс, что прошивка заглушит срочный push.',
    check: checkNativeBatteryOptimization,
    request: requestNativeBatteryOptimizationExemption,
  },
];

/** Shows whether this device can raise an alert over everything else, and asks for the missing permissions. */
export function EmergencyScreenSection() {
  const { met, running, request } = useNeeds();
  const shown = NEEDS.filter(({ name }) => isAndroidApp() || name === 'fullscreen' || name === 'notifications');
  return (
    <div className={styles.page}>
      <div className={styles.head}>
        <h2>Экстренный экран</h2>
        <p>
          Аварийный полноэкранный сигнал с сиреной, вибрацией и пробуждением экрана, когда сообщение действительно
          срочное.
        </p>
      </div>
      <Card>
        {shown.map((need) => {
          const { name, icon, label, text } = need;
          const isMet = met[name];
          const canRequest = name === 'notifications' || isAndroidApp();
          return (
            <Row key={name} icon={icon} title={label} note={<StatusNote text={text} {...statusOf(name, isMet)} />}>
              {canRequest && (
                <Btn
                  size="sm"
                  variant="soft"
                  disabled={running === name || isMet === true}
                  onClick={() => void request(need)}
                >
                  {isMet ? 'Настроено' : 'Разрешить'}
                </Btn>
              )}
            </Row>
          );
        })}
      </Card>
    </div>
  );
}

function statusOf(name: NeedName, isMet: boolean | undefined): { status: string; tone?: 'good' | 'bad' } {
  if (name === 'fullscreen' && !isAndroidApp()) {
    return { status: isNativeApp() ? 'Доступно на Android' : 'В браузере недоступно' };
  }
  if (isMet) return { status: 'Разрешено', tone: 'good' };
  if (name === 'notifications') return { status: 'Нужно разрешить', tone: 'bad' };
  return isMet === undefined ? { status: 'Проверка...' } : { status: 'Нужно разрешить вручную', tone: 'bad' };
}

/**
 * The state of the permissions. It is read again after each request and when the user returns from the system's
 * settings.
 */
function useNeeds() {
  const [met, setMet] = useState<Partial<Record<NeedName, boolean>>>({});
  const [running, setRunning] = useState<NeedName | null>(null);

  const checkAll = useCallback(async () => {
    const readings = NEEDS.map(async ({ name, check }) => {
      try {
        const isMet = await check();
        setMet((known) => ({ ...known, [name]: isMet }));
      } catch {
        // The last known state stays.
      }
    });
    await Promise.all(readings);
  }, []);
  useEffect(() => {
    const check = () => void checkAll();
    check();
    return onReturn(check);
  }, [checkAll]);

  const request = async ({ name, request: ask }: Need) => {
    setRunning(name);
    try {
      await ask();
    } catch {
      // The check below shows whether the permission was granted.
    }
    setRunning((current) => (current === name ? null : current));
    await checkAll();
  };
  return { met, running, request };
}
