/*
 * Shows samples of the shared controls in titled cards, in variants and states such as disabled,
 * with an error or with a count. `KitControls` draws the buttons itself and leaves the other cards
 * to the components below it. Each of those keeps its own state, so a change in one card does not
 * render its neighbours again, and the choices are lost on unmount. The handlers passed to the
 * controls only set this local state.
 */
import { useState } from 'react';
import { Btn } from '../controls/Btn';
import { BtnLink } from '../controls/BtnLink';
import { Checkbox } from '../controls/Checkbox';
import { Counter } from '../controls/Counter';
import { DateTimePicker } from '../controls/DateTimePicker';
import { IconBtn } from '../controls/IconBtn';
import { Input } from '../controls/Input';
import { OptionList } from '../controls/OptionList';
import { formatPickerDateTime } from '../controls/picker-dates';
import { LinkRow, Row, SwitchRow } from '../controls/Rows';
import { SearchInput } from '../controls/SearchInput';
import { Select } from '../controls/Select';
import { Tabs } from '../controls/Tabs';
import { TextArea } from '../controls/TextArea';
import { Toggle } from '../controls/Toggle';
import { KitCard } from './KitCard';
import styles from './Kit.module.css';

/** Buttons, fields and switches. */
export function KitControls() {
  return (
    <>
      <KitCard title="Кнопки">
        <div className={styles.pair}>
          <Btn>Продолжить</Btn>
          <Btn variant="secondary">Отмена</Btn>
          <Btn variant="soft" icon="plus">
            Добавить
          </Btn>
          <Btn variant="ghost">Подробнее</Btn>
          <Btn variant="danger" icon="trash">
            Удалить
          </Btn>
          <Btn variant="dark">Создать</Btn>
        </div>
        <div className={styles.line}>
          <Btn size="sm">Готово</Btn>
          <Btn size="sm" disabled>
            Нельзя
          </Btn>
          <Btn size="sm" variant="soft" icon="reply">
            Ответить
          </Btn>
          <BtnLink size="sm" variant="secondary" href="/kit">
            Ссылка
          </BtnLink>
        </div>
        <div className={styles.line}>
          <IconBtn icon="bell" title="Уведомления" count={3} />
          <IconBtn icon="search" title="Поиск" aria-pressed />
          <IconBtn icon="trash" title="Удалить" disabled />
        </div>
      </KitCard>
      <Fields />
      <Switches />
      <SettingsRows />
      <TabStrip />
      <Dates />
    </>
  );
}

/**
 * The name and the search are controlled, so their text changes only through the state here. The
 * other fields keep their own value in the DOM. The link sample passes an error together with a
 * hint, to show how the field treats both at once.
 */
function Fields() {
  const [text, setText] = useState('Выставка в июне');
  const [query, setQuery] = useState('');
  return (
    <KitCard title="Поля">
      <Input
        label="Название"
        icon="edit"
        clearable
        hint="Видно всем участникам"
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <Input label="Ссылка" error="Только буквы, цифры и дефис" hint="Не видно" defaultValue="olha stend" />
      <Input label="Выключено" disabled defaultValue="Нельзя изменить" />
      <div className={styles.pair}>
        <SearchInput
          aria-label="Поиск"
          placeholder="Поиск"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        <Select aria-label="Формат времени">
          <option>24-часовой</option>
          <option>12-часовой</option>
        </Select>
      </div>
      <Select label="Микрофон" icon="mic" disabled>
        <option>Не найден</option>
      </Select>
      <TextArea label="Описание" placeholder="О чём этот канал" />
    </KitCard>
  );
}

function Switches() {
  // One flag drives two toggles and two checkboxes. The second of each pair shows the opposite and
  // inverts what it reports: while this is true, switching on "Без звука" reports true, stores
  // false, and all four flip.
  const [isOn, setIsOn] = useState(true);
  return (
    <KitCard title="Переключатели и счётчики">
      <div className={styles.line}>
        <Toggle on={isOn} onChange={setIsOn} label="Звук" />
        <Toggle on={!isOn} onChange={(on) => setIsOn(!on)} label="Без звука" />
        <Toggle on disabled onChange={setIsOn} label="Выключено" />
        <Checkbox checked={isOn} onChange={setIsOn} aria-label="Отмечено" />
        <Checkbox checked={!isOn} onChange={(checked) => setIsOn(!checked)} aria-label="Не отмечено" />
        <Checkbox checked disabled aria-label="Выключено" />
        <Counter count={7} />
        <Counter count={120} />
        <Counter count={14} muted />
        <Counter count={0} />
      </div>
    </KitCard>
  );
}

/**
 * The state holds a `value`, and the row looks up its `label`: 'own' shows "Свои". Without a
 * match, the row would get undefined.
 */
const FOLDERS = [
  { value: 'own', label: 'Свои' },
  { value: 'all', label: 'Все' },
];

function SettingsRows() {
  // Belongs to the switch row, but the last two rows write it too: "Завершить сеансы" only turns
  // the switch off and ends no session.
  const [isOn, setIsOn] = useState(true);
  // Only the folder row changes this, so the list stays open after a pick.
  const [isOpen, setIsOpen] = useState(false);
  const [folders, setFolders] = useState('own');
  return (
    <KitCard title="Строки настроек">
      <div>
        <LinkRow
          icon="folder"
          title="Папки"
          note="Порядок и видимость"
          onClick={() => setIsOpen(!isOpen)}
          isOpen={isOpen}
          value={FOLDERS.find(({ value }) => value === folders)?.label}
        />
        {isOpen && <OptionList label="Папки" options={FOLDERS} value={folders} onPick={setFolders} />}
        <SwitchRow icon="bell" tone="red" title="Уведомления" note="Звук и превью" on={isOn} onChange={setIsOn} />
        <Row icon="key" tone="green" title="Ключ устройства">
          <Btn size="sm" variant="secondary">
            Обновить
          </Btn>
        </Row>
        <LinkRow danger icon="power" title="Завершить сеансы" onClick={() => setIsOn(false)} />
        <LinkRow disabled icon="qr" title="Вход по QR-коду" onClick={() => setIsOn(true)} />
      </div>
    </KitCard>
  );
}

const TABS = [
  { id: 'all', label: 'Все', count: 7 },
  { id: 'chats', label: 'Чаты', count: 2 },
  { id: 'channels', label: 'Каналы' },
  { id: 'groups', label: 'Группы' },
  { id: 'bots', label: 'Боты', count: 150 },
  { id: 'work', label: 'Работа' },
];

function TabStrip() {
  // Must name an id from `TABS`. A pick moves only the mark, as no content hangs on it here.
  const [activeId, setActiveId] = useState('all');
  return (
    <KitCard title="Вкладки">
      <Tabs label="Разделы" tabs={TABS} activeId={activeId} onPick={setActiveId} />
    </KitCard>
  );
}

function Dates() {
  // Read once on mounting, so `min` and the first month shown do not move with later renders.
  const [now] = useState(() => new Date());
  const [value, setValue] = useState('');
  const [view, setView] = useState<'date' | 'time'>('date');
  // Kept apart from `value`, so paging through months does not alter the chosen date. Months count
  // from 0: June 2025 is month 5. Both parts change together, because the step from December to
  // January also changes the year.
  const [shown, setShown] = useState({ month: now.getMonth(), year: now.getFullYear() });
  return (
    <KitCard title="Дата и время">
      <DateTimePicker
        value={value}
        onChange={setValue}
        min={formatPickerDateTime(now)}
        view={view}
        onViewChange={setView}
        {...shown}
        onMonthChange={(month, year) => setShown({ month, year })}
      />
    </KitCard>
  );
}
