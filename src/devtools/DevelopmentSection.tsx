import { switchOf, useSettingsActions } from '../core/api/use-settings-actions';
import { isAndroidApp } from '../platform/app-kind';
import { openNativeAppStorageFolder } from '../platform/phone/android-access';
import { Card, CardColumns } from '../ui/controls/Card';
import { LinkRow, SwitchRow } from '../ui/controls/Rows';
import { ApiProfilePanel } from './ApiProfilePanel';
import { CacheToolsPanel } from './CacheToolsPanel';
import { DEV_FLAGS } from './dev-tables';
import { ErrorLogPanel } from './ErrorLogPanel';
import { FetchMonitorPanel } from './FetchMonitorPanel';
import { ProxyPanel } from './ProxyPanel';
import { PushTestPanel } from './PushTestPanel';
import { ReadAllButton } from './ReadAllButton';
import { reloadWithoutCaches } from './reload-without-caches';
import { SocketStatusPanel } from './SocketStatusPanel';
import { WsMonitorPanel } from './WsMonitorPanel';

/** Tools for finding faults. */
export function DevelopmentSection() {
  const actions = useSettingsActions();
  const { settings, updateExtended } = actions;
  const resetFlags = () => {
    for (const { key } of DEV_FLAGS) updateExtended(key, false);
  };
  return (
    <CardColumns>
      <div>
        <Card>
          {DEV_FLAGS.map(({ key, label, note }) => (
            <SwitchRow key={key} icon="settings" title={label} note={note} {...switchOf(actions, key)} />
          ))}
        </Card>
        <SocketStatusPanel />
        <ProxyPanel />
        <ReadAllButton />
        <PushTestPanel />
        <WsMonitorPanel />
        <FetchMonitorPanel />
      </div>
      <div>
        <ErrorLogPanel />
        <CacheToolsPanel />
        {isAndroidApp() && (
          <Card>
            <LinkRow
              icon="folder"
              title="Открыть системную папку"
              note="Папка с файлами приложения в проводнике (или настройки хранилища)"
              onClick={() => void openNativeAppStorageFolder()}
            />
          </Card>
        )}
        <ApiProfilePanel />
        <Card>
          <LinkRow
            icon="refresh"
            title="Перезагрузить приложение"
            note="Очищает кэш IndexedDB (чаты + сообщения) и перезагружает страницу"
            onClick={() => void reloadWithoutCaches()}
          />
          <LinkRow
            danger
            icon="close"
            title="Сбросить все флаги"
            note="Сбрасывает все флаги первого блока"
            disabled={!settings}
            onClick={resetFlags}
          />
        </Card>
      </div>
    </CardColumns>
  );
}
