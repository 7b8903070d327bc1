/*
 * Lays out the notification settings from two sources. useSettingsActions supplies the saved
 * settings and the means to change them, and useNotificationSwitches supplies the permission, the
 * messages and the handlers for switches that need more than saving a value. Plain switches take
 * all their props from switchOf, while the others combine a saved value with the permission or use
 * a handler of their own. The silence card and the history card get their data from the same
 * settings actions.
 */
import { switchOf, useSettingsActions } from '../../core/api/use-settings-actions';
import { isSwitchOn } from '../../core/stores/switches';
import { isAndroidApp, isNativeApp } from '../../platform/app-kind';
import { Card, CardColumns } from '../../ui/controls/Card';
import { SwitchRow } from '../../ui/controls/Rows';
import { PermissionRequestModal } from '../../ui/layers/PermissionRequestModal';
import { BlockedNotificationsModal } from './BlockedNotificationsModal';
import { DoNotDisturbCard } from './DoNotDisturbCard';
import { NotificationHistoryCard } from './NotificationHistoryCard';
import styles from './NotificationsSection.module.css';
import { useNotificationSwitches } from './use-notification-switches';

/** Where notifications reach the user, what they show, and when they are silent. */
export function NotificationsSection() {
  const actions = useSettingsActions();
  const switches = useNotificationSwitches();
  // The permission may still be missing, in which case the note of the push switch falls back to
  // "prompt".
  const { permission, notice, isHomeScreenNeeded, background, closeBlocked } = switches;
  const { settings } = actions;
  // A saved setting alone does not show the push switch as on. With the setting on and the
  // permission denied, the switch appears off.
  const isGranted = permission === 'granted';

  // The home screen hint takes precedence over the warning about a denied permission, so the two
  // do not appear together. The blocked dialog depends on the platform: the native app shows
  // PermissionRequestModal, and a browser gets the written steps. For the phone switch, onChange
  // has to follow the spread of switchOf, because the later prop wins and replaces the plain
  // handler. The browser switch needs the granted permission only outside the native app; inside
  // it, the saved setting alone decides.
  return (
    <>
      {switches.isBlockedShown &&
        (isNativeApp() ? (
          <PermissionRequestModal permission="notifications" onClose={closeBlocked} />
        ) : (
          <BlockedNotificationsModal onClose={closeBlocked} />
        ))}
      {isHomeScreenNeeded && <HomeScreenHint />}
      {!isHomeScreenNeeded && permission === 'denied' && (
        <p className={styles.warning}>
          Уведомления заблокированы в браузере. Разрешите их в настройках браузера для сайта.
        </p>
      )}
      {notice && (
        <p role="alert" className={styles.warning}>
          {notice}
        </p>
      )}
      <CardColumns>
        <Card>
          <SwitchRow
            icon="bell"
            title="Push-уведомления"
            note={
              isHomeScreenNeeded ? 'Установите приложение на экран «Домой»' : PERMISSION_NOTES[permission ?? 'prompt']
            }
            disabled={!settings}
            on={isSwitchOn('desktopNotifications', actions) && isGranted}
            onChange={(on) => void switches.toggleDesktopNotifications(on)}
          />
          <SwitchRow
            icon="phone"
            title="На мобильное приложение"
            note="Push на Android и iOS"
            {...switchOf(actions, 'mobileNotifications')}
            onChange={(on) => void switches.togglePhoneApp(on)}
          />
          <SwitchRow
            icon="globe"
            title="В браузер"
            note="Push в веб-версии и PWA"
            disabled={!settings}
            on={isSwitchOn('browserNotifications', actions) && (isNativeApp() || isGranted)}
            onChange={(on) => void switches.toggleBrowser(on)}
          />
          <SwitchRow icon="mic" tone="green" title="Звук уведомлений" {...switchOf(actions, 'notificationSound')} />
          <SwitchRow
            icon="image"
            tone="green"
            title="Превью сообщения"
            note="Текст в уведомлении"
            {...switchOf(actions, 'notificationPreview')}
          />
          <SwitchRow
            icon="star"
            tone="orange"
            title="Реакции"
            note="Push, когда реагируют на ваше сообщение"
            {...switchOf(actions, 'reactionNotifications')}
          />
          {isAndroidApp() && (
            <SwitchRow
              icon="bell"
              tone="neutral"
              title="Фоновая синхронизация"
              note="Дополнительная проверка регистрации уведомлений, когда чат закрыт. Push-уведомления и включённая передача геопозиции работают независимо от этой настройки."
              disabled={!settings}
              on={background.isOn}
              onChange={(on) => void background.toggle(on)}
            />
          )}
        </Card>
        <div>
          <DoNotDisturbCard actions={actions} />
          <NotificationHistoryCard {...switchOf(actions, 'notifHistory')} />
        </div>
      </CardColumns>
    </>
  );
}

/**
 * Has one note for each permission value that the push switch can look up. The constant may stand
 * below the component because it is read only during rendering, after the module has been
 * evaluated.
 */
const PERMISSION_NOTES = {
  granted: 'Разрешены',
  denied: 'Заблокированы браузером',
  prompt: 'Уведомления на рабочем столе',
};

/**
 * The explicit space in the text is needed because JSX drops the white space around a line break,
 * which would join the bold word to the bracket after it.
 */
const HomeScreenHint = () => (
  <div className={styles.hint}>
    <b>Уведомления на iPhone</b>
    <p>
      Чтобы получать пуши, установите Таво.Чат на экран «Домой»: в Safari нажмите кнопку <strong>«Поделиться»</strong>{' '}
      (квадрат со стрелкой вверх) → <strong>«На экран „Домой“»</strong>. Затем откройте приложение с домашнего экрана и
      включите уведомления здесь.
    </p>
  </div>
);
