/*
 * Lays out the chat settings as two columns of cards and applies the saved theme when it mounts. A
 * single actions object and a single panel object are created here and handed to both child cards.
 * Because they share the panel state, opening a panel in one card closes an open panel in the
 * other. The remaining switches are drawn here and save through the same actions.
 */
import { useEffect } from 'react';
import { useSettingsStore } from '../../core/stores/settings-store';
import { isSwitchOn } from '../../core/stores/switches';
import { switchOf, useSettingsActions } from '../../core/api/use-settings-actions';
import { setRootTheme, setRootThemePreset, THEME_PRESET_KEY } from '../../customization/root-theme';
import { readLocalValue } from '../../platform/browser/local-storage';
import { Card, CardColumns } from '../../ui/controls/Card';
import { SwitchRow } from '../../ui/controls/Rows';
import styles from '../Settings.module.css';
import { DisplayCard } from './DisplayCard';
import { ReactionsCard } from './ReactionsCard';
import { useOpenPanel } from './use-open-panel';

/** How the user reads and writes messages. */
export function ChatsSection() {
  // The rows below that set `disabled` themselves do so while `settings` is null, so nothing can
  // be saved from them before there are settings to change.
  const actions = useSettingsActions();
  const panel = useOpenPanel();
  const { settings, updateSetting, updateKeyboard } = actions;
  // The empty dependency list ties this to mounting. Later changes of the settings do not run it
  // again.
  useEffect(showSavedTheme, []);

  return (
    <CardColumns>
      <DisplayCard actions={actions} panel={panel} />
      <div>
        <ReactionsCard actions={actions} panel={panel} />
        <Card>
          <div className={styles.withKeyboard}>
            <SwitchRow
              icon="send"
              tone="green"
              title="Отправлять по Enter"
              note="Shift+Enter — перенос строки"
              disabled={!settings}
              on={isSwitchOn('sendByEnter', actions)}
              onChange={(sendByEnter) => updateSetting({ sendByEnter })}
            />
          </div>
          <SwitchRow
            icon="link"
            tone="green"
            title="Предпросмотр ссылок"
            note="Показывать превью при отправке ссылок"
            {...switchOf(actions, 'linkPreviews')}
          />
          <SwitchRow
            icon="warn"
            tone="red"
            title="Подтверждать удаление"
            note="Спрашивать перед удалением сообщения"
            {...switchOf(actions, 'confirmBeforeDelete')}
          />
        </Card>
        <div className={styles.withKeyboard}>
          <Card>
            <SwitchRow
              icon="lock"
              tone="neutral"
              title="Escape — закрыть чат"
              note="Нажмите Esc для возврата к списку"
              disabled={!settings}
              on={isSwitchOn('escapeToClose', actions)}
              onChange={(isOn) => updateKeyboard('escapeToClose', isOn)}
            />
          </Card>
        </div>
      </div>
    </CardColumns>
  );
}

/**
 * Applies the saved theme. If the settings say nothing about the user's own colours, the choice stored on this device
 * counts.
 */
function showSavedTheme(): void {
  // getState reads the store once without subscribing, which is why this can be a plain function
  // outside the component.
  const { settings } = useSettingsStore.getState();
  // Only null or undefined falls through to the value on this device. Any other saved preset wins,
  // even one that is not recognised below.
  const preset = settings?.extendedSettings?.themePreset ?? readLocalValue(THEME_PRESET_KEY);
  if (settings?.theme) setRootTheme(settings.theme);
  // Everything except 'user' becomes 'system', including a null preset when nothing is stored
  // anywhere.
  setRootThemePreset(preset === 'user' ? 'user' : 'system');
}
