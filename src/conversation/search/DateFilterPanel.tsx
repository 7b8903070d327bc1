/*
 * Shows a dialog over the chat in which the user picks one day or a range. The picked days live in
 * the dates store of the view, not here: the panel reads them, passes them to the calendar, and
 * hands each pressed day back through pickDay. The dialog stays open until pickDay returns a
 * truthy value.
 */
import { useRef } from 'react';
import { useStore } from 'zustand';
import { Btn } from '../../ui/controls/Btn';
import { useCover } from '../../ui/layers/covers';
import { useFocusInside } from '../../ui/layers/use-focus-inside';
import { useModalDismiss } from '../../ui/layers/use-modal-dismiss';
import { useOutsidePress } from '../../ui/layers/use-outside-press';
import { TCIcon } from '../../ui/look/TCIcon';
import { useSecondPressShield } from '../../ui/second-press';
import type { DayRange } from '../history/date-filter';
import { endJump } from '../scroll/jump-to-message';
import type { ConversationView } from '../view/conversation-view';
import { MiniCalendar } from './MiniCalendar';
import styles from './DateFilterPanel.module.css';

/** Picks the days whose messages are shown. The messages load in the chat behind the panel. */
export function DateFilterPanel({ view, onClose }: { view: ConversationView; onClose: () => void }) {
  const { dates } = view;
  const panel = useRef<HTMLDivElement>(null);
  // A press outside, a dismissal and the close button only close the panel. The days picked so far
  // stay in the store; reset alone clears them.
  const outside = useOutsidePress(onClose);
  useModalDismiss(panel, onClose);
  useCover(null, onClose);
  useFocusInside(panel);
  useSecondPressShield();
  // Null while no days are picked. The calendar then gets empty strings, and the reset button is
  // left out.
  const range = useStore(dates.state, (filter) => filter.range);
  const rangeStart = useStore(dates.state, (filter) => filter.rangeStart);

  const pick = (day: string) => {
    // A jump to a message that is still under way ends first, so that it does not move the list
    // while the filter changes it.
    endJump(view);
    if (dates.pickDay(day)) onClose();
  };
  const reset = () => {
    dates.clear();
    onClose();
  };
  return (
    <div className={styles.layer} role="presentation" {...outside}>
      <div ref={panel} role="dialog" aria-label="Фильтр по дате" tabIndex={-1} className={styles.panel}>
        <h3>
          <TCIcon name="calendar" size={18} />
          <span>{titleOf(range)}</span>
        </h3>
        <p>{rangeStart ? PICK_SECOND : PICK_FIRST}</p>
        <MiniCalendar from={range?.from ?? ''} to={range?.to ?? ''} pendingStart={rangeStart} onPick={pick} />
        <div className={styles.actions}>
          {range && (
            <Btn size="sm" variant="soft" onClick={reset}>
              Сбросить фильтр
            </Btn>
          )}
          <Btn size="sm" variant="secondary" onClick={onClose}>
            Закрыть
          </Btn>
        </div>
      </div>
    </div>
  );
}

const PICK_FIRST = 'Выберите дату. Кликните вторую дату, чтобы задать интервал.';
const PICK_SECOND = 'Выберите вторую дату для интервала (или ту же — за один день).';

/**
 * A range from 2025-03-07 to 2025-03-07 is titled as a single date; with different ends, both are
 * shown with a dash between them.
 */
function titleOf(range: DayRange | null): string {
  if (!range) return 'Фильтр по дате';
  return range.from === range.to ? `Дата: ${range.from}` : `${range.from} — ${range.to}`;
}
