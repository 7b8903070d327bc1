import { useState } from 'react';
import { messageOf } from '../core/api/api-errors';
import { getPreferredNativePushToken } from '../notifications/delivery/native-push';
import { saveNativePushToken } from '../notifications/delivery/push-accounts';
import { ensureWebPushToken } from '../notifications/delivery/web-push';
import { isAndroidApp } from '../platform/app-kind';
import { checkPermission } from '../platform/browser/permissions';
import { Btn } from '../ui/controls/Btn';
import { Card } from '../ui/controls/Card';
import { Row } from '../ui/controls/Rows';
import { sendTestPush } from './dev-api';
import styles from './Devtools.module.css';

/** Registers this device for pushes and has the service send one. */
export function PushTestPanel() {
  const [status, setStatus] = useState('Не проверено');
  const [token, setToken] = useState('');
  const [isRunning, setRunning] = useState(false);

  const handleTest = async () => {
    setRunning(true);
    setToken('');
    try {
      const register = isAndroidApp() ? registerPhone : registerBrowser;
      setToken(`Токен: ${await register(setStatus)}`);
      setStatus('Отправка...');
      const { isAccepted, reply } = await sendTestPush();
      const outcome = isAccepted ? 'Push API принял уведомление' : 'Push не принят';
      setStatus(`${outcome}: ${JSON.stringify(reply)}`);
    } catch (error) {
      setStatus(messageOf(error, 'Не удалось отправить push'));
    }
    setRunning(false);
  };
  return (
    <Card>
      <Row
        icon="bell"
        title={`Тест push: ${isAndroidApp() ? 'FCM (Android)' : 'Web FCM'}`}
        note={<span role="status">{status}</span>}
      >
        <Btn size="sm" variant="secondary" disabled={isRunning} onClick={() => void handleTest()}>
          {isRunning ? 'Отправка...' : 'Тест'}
        </Btn>
      </Row>
      {token && (
        <p className={styles.token} data-selectable-text>
          {token}
        </p>
      )}
    </Card>
  );
}

type Report = (status: string) => void;

async function registerPhone(report: Report): Promise<string> {
  report('Получение push-токена...');
  if ((await checkPermission('notifications')) !== 'granted') {
    throw new Error('Нет разрешения на уведомления. Откройте Настройки → Приложения → Таво.Чат → Уведомления');
  }
  const registration = await getPreferredNativePushToken();
  await saveNativePushToken(registration);
  return `${registration.provider}: ${registration.token}`;
}

async function registerBrowser(report: Report): Promise<string> {
  report('Регистрация web push...');
  const result = await ensureWebPushToken();
  if (!result.ok) throw new Error(result.reason || 'Не удалось включить web push');
  return `${result.provider}: ${result.token}`;
}
