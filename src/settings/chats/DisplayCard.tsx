/*
 * Shows the display settings as rows that read from `actions` and save through it. Two of the rows
 * open a list of choices directly below themselves. The parent's `panel` object decides which list
 * is visible, and closeAfter wraps the save so that picking a value first stores it and then
 * closes the list. The icon row appears only in the native app, and since that row is what opens
 * the icon picker, the picker stays closed elsewhere.
 */
import { type SettingsActions, switchOf } from '../../core/api/use-settings-actions';
import { isSwitchOn } from '../../core/stores/switches';
import { isNativeApp } from '../../platform/app-kind';
import { Card } from '../../ui/controls/Card';
import { LinkRow, SwitchRow } from '../../ui/controls/Rows';
import { OptionList } from '../../ui/controls/OptionList';
import { AppIconPicker } from './AppIconPicker';
import { APP_ICON_OPTIONS, TIME_FORMAT_OPTIONS } from './chat-options';
import { useAppIcon } from './use-app-icon';
import type { OpenPanel } from './use-open-panel';

/** The look of the chats, and the amount of animation. */
export function DisplayCard({ actions, panel }: { actions: SettingsActions; panel: OpenPanel }) {
  const { settings, updateSetting } = actions;
  // The hook is called before any check for the native app, because React needs the same hooks in
  // the same order on every render. Its effects therefore run in a browser too, where the icon row
  // is hidden.
  const [appIcon, chooseAppIcon] = useAppIcon(actions);
  // Only an exact '12' selects the 12-hour clock. Null settings, a missing field or an unexpected
  // value all give '24', so the row reads "24-часовой" and the option list has a marked entry in
  // each case.
  const timeFormat = settings?.timeFormat === '12' ? '12' : '24';
  return (
    <Card>
      <LinkRow
        icon="timer"
        title="Формат времени"
        disabled={!settings}
        isOpen={panel.isOpen('time-format')}
        value={`${timeFormat}-часовой`}
        onClick={() => panel.toggle('time-format')}
      />
      {panel.isOpen('time-format') && (
        <OptionList
          label="Формат времени"
          options={TIME_FORMAT_OPTIONS}
          value={timeFormat}
          onPick={panel.closeAfter((picked) => updateSetting({ timeFormat: picked }))}
        />
      )}
      {isNativeApp() && (
        <LinkRow
          icon="image"
          title="Иконка приложения"
          note="Android-иконка Таво.Чат"
          disabled={!settings}
          isOpen={panel.isOpen('app-icon')}
          value={APP_ICON_OPTIONS.find(({ value }) => value === appIcon)?.label}
          onClick={() => panel.toggle('app-icon')}
        />
      )}
      {panel.isOpen('app-icon') && <AppIconPicker value={appIcon} onPick={panel.closeAfter(chooseAppIcon)} />}
      <SwitchRow
        icon="emoji"
        title="Большие эмодзи"
        note="Только-эмодзи сообщения отображаются крупнее"
        {...switchOf(actions, 'largeEmoji')}
      />
      <SwitchRow
        icon="eye"
        title="Показывать количества"
        note="Число чатов, новых сообщений и&nbsp;участников в&nbsp;статусах"
        {...switchOf(actions, 'showStatusCounts')}
      />
      <SwitchRow
        icon="refresh"
        title="Анимации"
        note="Плавные переходы и эффекты. Отключите для большей скорости."
        disabled={!settings}
        on={isSwitchOn('animations', actions)}
        onChange={(animations) => updateSetting({ animations })}
      />
      <SwitchRow
        icon="refresh"
        tone="orange"
        title="Автоповтор неотправленных сообщений"
        note="Повторять отправку при восстановлении сети."
        {...switchOf(actions, 'autoRetryFailedMessages')}
      />
      <SwitchRow
        icon="zap"
        tone="orange"
        title="Энергосбережение"
        note="Отключает анимации и автовоспроизведение видео"
        disabled={!settings}
        on={isSwitchOn('powerSaving', actions)}
        onChange={(powerSaving) => updateSetting({ powerSaving })}
      />
    </Card>
  );
}
