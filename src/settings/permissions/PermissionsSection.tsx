/*
 * Lays out the permissions page in two columns: permissions that can be requested on the left,
 * system accesses on the right. One usePermissions call holds the state, and the same object goes
 * down to each PermissionRow and to SystemAccessCard, so a press anywhere runs through that hook
 * and its result comes back as a new render. The closing list on the right is plain data with a
 * fixed "enabled" status; nothing is checked for it.
 */
import { isAndroidApp, isNativeApp } from '../../platform/app-kind';
import { Card, CardColumns } from '../../ui/controls/Card';
import { SwitchRow, Row } from '../../ui/controls/Rows';
import { StatusNote } from '../../ui/controls/StatusNote';
import { TCIcon } from '../../ui/look/TCIcon';
import {
  NATIVE_SYSTEM_ACCESSES,
  type PermissionRow as PermissionRowData,
  WEB_SYSTEM_ACCESSES,
} from './permission-rows';
import { visibleRows } from './permission-states';
import { SystemAccessCard } from './SystemAccessCard';
import { type Permissions, usePermissions } from './use-permissions';
import styles from './Permissions.module.css';

/** The permissions of the app on this device, with buttons that request them. */
export function PermissionsSection() {
  const permissions = usePermissions();
  const { states, busyKey, requestAll } = permissions;
  // In a browser a row leaves this list once its state is read as 'unavailable', so a permission
  // the browser lacks does not keep the main switch off.
  const rows = visibleRows(states);
  // The length test is needed because every() is true for an empty list, which would turn the
  // switch on with nothing granted. Before the first read the states are undefined, so the switch
  // starts off.
  const isAllGranted = rows.length > 0 && rows.every(({ key }) => states[key] === 'granted') && hasSystem(permissions);
  return (
    <CardColumns>
      <div>
        {isAndroidApp() && <CallsNote />}
        <Card>
          <SwitchRow
            icon="settings"
            tone={isAllGranted ? 'green' : 'neutral'}
            title="Разрешить все доступы"
            note="Включает все необходимые доступы для приложения и системные разрешения"
            on={isAllGranted}
            disabled={busyKey === 'all'}
            onChange={() => void requestAll()}
          />
        </Card>
        {rows.length > 0 && (
          <Card>
            {rows.map((row) => (
              <PermissionRow key={row.key} row={row} permissions={permissions} />
            ))}
          </Card>
        )}
      </div>
      <div>
        {isNativeApp() && <SystemAccessCard permissions={permissions} />}
        <Card>
          {(isNativeApp() ? NATIVE_SYSTEM_ACCESSES : WEB_SYSTEM_ACCESSES).map(({ icon, label, description }) => (
            <Row
              key={label}
              icon={icon}
              tone="green"
              title={label}
              note={<StatusNote text={description} status="Включено · системное" />}
            >
              <span className={styles.always}>
                <TCIcon name="check-single" size={18} />
              </span>
            </Row>
          ))}
        </Card>
      </div>
    </CardColumns>
  );
}

/**
 * Comparing with true keeps an access that is still unread (undefined) from counting as granted.
 * The emergency channel is not part of this test, so on Android the main switch can be on while
 * the first switch of SystemAccessCard is off.
 */
function hasSystem({ system }: Permissions): boolean {
  if (!isNativeApp()) return true;
  return system.battery === true && (!isAndroidApp() || (system.fullScreen === true && system.doNotDisturb === true));
}

/**
 * A phone can ask again or open its settings. In a browser, only the browser's own settings can withdraw a permission.
 */
function PermissionRow({ row, permissions }: { row: PermissionRowData; permissions: Permissions }) {
  const { key, icon, label, description } = row;
  // Undefined until the first read has finished. The row then shows the checking text but can
  // already be pressed, because only 'unavailable', a running request or a browser grant disables
  // it.
  const state = permissions.states[key];
  const isGranted = state === 'granted';
  const { text, tone } = statusOf(state);
  return (
    <SwitchRow
      icon={icon}
      tone={isGranted ? 'green' : 'neutral'}
      title={label}
      note={<StatusNote text={description} status={text} tone={tone} />}
      on={isGranted}
      disabled={permissions.busyKey === key || state === 'unavailable' || (isGranted && !isNativeApp())}
      onChange={() => void permissions.request(row)}
    />
  );
}

function statusOf(state: Permissions['states'][string]): { text: string; tone?: 'good' | 'bad' } {
  const isPhone = isNativeApp();
  switch (state) {
    case 'granted':
      return { text: isPhone ? 'Разрешено' : 'Разрешено · отключается в настройках браузера', tone: 'good' };
    // On Android readState reports only 'granted' or 'denied', so a permission that was never
    // asked for also reads as denied there.
    case 'denied':
      return { text: isPhone ? 'Не разрешено' : 'Не разрешено · нажмите переключатель, чтобы запросить', tone: 'bad' };
    case 'prompt':
      // Without a tone StatusNote uses its neutral style, since an open question is neither good
      // nor bad.
      return { text: isPhone ? 'По запросу' : 'По запросу · нажмите переключатель' };
    case 'unavailable':
      return { text: isPhone ? 'Недоступно' : 'Недоступно в этом браузере' };
    default:
      return { text: 'Проверка...' };
  }
}

const CallsNote = () => (
  <div className={styles.notice}>
    <TCIcon name="phone" size={20} />
    <div>
      <b>Звонки при закрытом приложении</b>
      <p>Уведомления, экран блокировки и работа в фоне.</p>
      <p className={styles.muted}>Микрофон, камера и другие разрешения запрашиваются при звонке.</p>
    </div>
  </div>
);
