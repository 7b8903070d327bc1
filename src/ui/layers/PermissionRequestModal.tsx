import { type CSSProperties, useId, useState } from 'react';
import { isNativeApp } from '../../platform/app-kind';
import { openAppPermissionSettings, type PermissionKind, requestPermission } from '../../platform/browser/permissions';
import { Btn } from '../controls/Btn';
import { Modal } from './Modal';
import styles from './PermissionRequestModal.module.css';

/** Why the app needs each permission. */
const PERMISSION_PROMPTS: Readonly<Record<PermissionKind, { title: string; text: string }>> = {
  files: {
    title: 'Нет доступа к файлам',
    text: 'Разрешите доступ к фото, видео и файлам, чтобы прикреплять медиа к сообщениям.',
  },
  contacts: {
    title: 'Нет доступа к контактам',
    text: 'Разрешите доступ к телефонной книге, чтобы видеть контакты телефона в этом разделе.',
  },
  location: {
    title: 'Нет доступа к геолокации',
    text: 'Разрешите доступ к геопозиции, чтобы отправлять точку на карте и видеть координаты в диагностике.',
  },
  camera: {
    title: 'Нет доступа к камере',
    text: 'Разрешите доступ к камере, чтобы записывать видеосообщения.',
  },
  microphone: {
    title: 'Нет доступа к микрофону',
    text: 'Разрешите доступ к микрофону, чтобы записывать голосовые сообщения.',
  },
  notifications: {
    title: 'Включите уведомления',
    text: 'Разрешите уведомления, чтобы получать новые сообщения, даже когда вкладка свёрнута.',
  },
};

/** For browsers that ask only once. */
export const BLOCKED_PROMPT = {
  title: 'Доступ заблокирован',
  text: 'Доступ заблокирован. Нажмите на значок замка в адресной строке → «Настройки сайта» и включите разрешение. Если опция недоступна или написано «запрещено организацией» — доступ закрыт политикой браузера/сети вашего администратора.',
};

/** The only button of this dialog is as wide as the card. */
const PERMISSION_BUTTON_STYLE: CSSProperties = { width: '100%', fontWeight: 700 };

interface PermissionRequestModalProps {
  permission: PermissionKind;
  /** Called when the user has closed the dialog or granted the permission. */
  onClose: () => void;
}

/** Explains why the app needs a permission, asks for it, and helps if it is blocked. */
export function PermissionRequestModal({ permission, onClose }: PermissionRequestModalProps) {
  const [isRequesting, setIsRequesting] = useState(false);
  const [isBlocked, setIsBlocked] = useState(false);
  const reasonId = useId();
  const prompt = isBlocked ? BLOCKED_PROMPT : PERMISSION_PROMPTS[permission];

  const handleRequest = async () => {
    setIsRequesting(true);
    try {
      const state = await requestPermission(permission);
      if (state === 'granted') onClose();
      if (state === 'denied') setIsBlocked(true);
    } catch {
      // The user has not answered and can try again.
    } finally {
      setIsRequesting(false);
    }
  };
  const handleOpenSettings = () => {
    openAppPermissionSettings().catch(() => {
      // The dialog stays open and explains what to do.
    });
  };

  return (
    <Modal title={prompt.title} describedBy={reasonId} className={styles.dialog} onClose={onClose}>
      <p id={reasonId} className={styles.text}>
        {prompt.text}
      </p>
      {!isBlocked && (
        <Btn
          style={{ ...PERMISSION_BUTTON_STYLE, opacity: isRequesting ? 0.6 : undefined }}
          disabled={isRequesting}
          onClick={() => void handleRequest()}
        >
          {isRequesting ? 'Запрашиваем…' : 'Разрешить'}
        </Btn>
      )}
      {isBlocked && isNativeApp() && (
        <Btn style={PERMISSION_BUTTON_STYLE} onClick={handleOpenSettings}>
          Открыть настройки
        </Btn>
      )}
    </Modal>
  );
}
