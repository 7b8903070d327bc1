/*
 * Draws the controls that choose what the feed shows, and keeps no state of its own. Values come
 * in through props and edits go out through callbacks, so the panel that renders it owns the data.
 * The period, the two minimums and the unread switch each send a small patch for the draft. Mode,
 * search and interests have callbacks of their own, because they follow other paths than the
 * draft.
 */
import { Btn } from '../ui/controls/Btn';
import { Input } from '../ui/controls/Input';
import { SearchInput } from '../ui/controls/SearchInput';
import { Select } from '../ui/controls/Select';
import { ToggleLine } from '../ui/controls/Toggle';
import { FEED_MODES, FEED_PERIODS, type FeedFilters, MAX_MINIMUM, readMinimum } from './feed-filters';
import styles from './FeedFilterSheet.module.css';

interface FeedFilterSheetProps {
  /**
   * The panel passes the mode of the applied filters, so the pressed button belongs to the posts
   * that were requested. The `mode` inside `draft` is not read here.
   */
  mode: FeedFilters['mode'];
  onMode: (mode: FeedFilters['mode']) => void;
  search: string;
  onSearch: (search: string) => void;
  draft: FeedFilters;
  /**
   * The patch holds only the changed field, such as `{ period: 'week' }`. The caller must merge it
   * over the rest of the draft.
   */
  onChange: (patch: Partial<FeedFilters>) => void;
  interests: string;
  onInterests: (interests: string) => void;
  /**
   * Runs when the interests field loses focus, while `onInterests` runs on each change of its
   * text.
   */
  onInterestsLeft: () => void;
  /**
   * Disables only the two buttons at the bottom. The fields stay editable, so the draft can still
   * change while a save is running.
   */
  isSaving: boolean;
  onReload: () => void;
  onApply: () => void;
  onReset: () => void;
}

/** The filters of the feed. A change of the mode applies at once, the other filters when the user saves them. */
export function FeedFilterSheet(props: FeedFilterSheetProps) {
  const { mode, draft, onChange, isSaving } = props;
  return (
    <div className={styles.place}>
      <div className={styles.sheet}>
        <nav aria-label="Режим ленты" className={styles.modes}>
          {FEED_MODES.map(({ value, label }) => (
            <button key={value} type="button" aria-pressed={value === mode} onClick={() => props.onMode(value)}>
              {label}
            </button>
          ))}
        </nav>
        <section aria-label="Фильтры ленты" className={styles.filters}>
          <SearchInput
            label="Поиск в загруженных публикациях"
            placeholder="Текст или название канала"
            autoComplete="off"
            value={props.search}
            onChange={({ target }) => props.onSearch(target.value)}
          />
          <Btn variant="soft" size="sm" icon="refresh" onClick={props.onReload}>
            Обновить ленту
          </Btn>
          <Select
            label="Период"
            value={draft.period}
            onChange={({ target }) => onChange({ period: target.value as FeedFilters['period'] })}
          >
            {FEED_PERIODS.map(({ value, label }) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
          <div className={styles.pair}>
            <MinimumInput
              label="Подписчиков от"
              value={draft.minSubscribers}
              onChange={(minSubscribers) => onChange({ minSubscribers })}
            />
            <MinimumInput
              label="Просмотров от"
              value={draft.minReach}
              onChange={(minReach) => onChange({ minReach })}
            />
          </div>
          <ToggleLine
            label="Только непросмотренное"
            on={draft.unreadOnly}
            onChange={(unreadOnly) => onChange({ unreadOnly })}
            className={styles.switch}
          >
            Только непросмотренное
          </ToggleLine>
          <Input
            label="Мои интересы"
            placeholder="Музыка, технологии, спорт"
            autoComplete="off"
            value={props.interests}
            onChange={({ target }) => props.onInterests(target.value)}
            onBlur={props.onInterestsLeft}
          />
          <div className={styles.pair}>
            <Btn size="sm" disabled={isSaving} onClick={props.onApply}>
              Применить
            </Btn>
            <Btn size="sm" variant="secondary" disabled={isSaving} onClick={props.onReset}>
              Сбросить
            </Btn>
          </div>
        </section>
      </div>
    </div>
  );
}

interface MinimumInputProps {
  label: string;
  /**
   * 0 is drawn as an empty field, because `value || ''` turns it into an empty string. The
   * placeholder then shows the 0.
   */
  value: number;
  /**
   * Receives a number that has passed through `readMinimum`: whole, and from 0 to `MAX_MINIMUM`. A
   * typed "12.7" arrives as 12 and "-5" as 0. The `min` and `max` attributes don't stop a user
   * from typing other values.
   */
  onChange: (value: number) => void;
}

/** An empty field sets no minimum. */
const MinimumInput = ({ label, value, onChange }: MinimumInputProps) => (
  <Input
    type="number"
    inputMode="numeric"
    min={0}
    max={MAX_MINIMUM}
    placeholder="0"
    label={label}
    value={value || ''}
    onChange={({ target }) => onChange(readMinimum(target.value))}
  />
);
