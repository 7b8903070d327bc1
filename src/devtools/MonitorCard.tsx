import { Btn } from '../ui/controls/Btn';
import { Card } from '../ui/controls/Card';
import { SwitchRow } from '../ui/controls/Rows';
import { confirmAction } from '../ui/layers/confirm-action';
import { type JournalItem, JournalList } from './JournalList';
import styles from './Devtools.module.css';

interface SwitchedJournal {
  enabled: boolean;
  setEnabled: (enabled: boolean) => void;
  clear: () => void;
}

interface MonitorCardProps {
  /** The store of the journal. */
  journal: <Part>(select: (state: SwitchedJournal) => Part) => Part;
  title: string;
  note: string;
  /** The word after the number of entries. */
  counted: string;
  items: readonly JournalItem[];
  empty: string;
}

/** A journal that developers can switch on, and its entries. */
export function MonitorCard({ journal: useJournal, title, note, counted, items, empty }: MonitorCardProps) {
  const isOn = useJournal((state) => state.enabled);
  const setEnabled = useJournal((state) => state.setEnabled);
  const clear = useJournal((state) => state.clear);
  return (
    <Card>
      <SwitchRow icon="transcript" tone="purple" title={title} note={note} on={isOn} onChange={setEnabled} />
      {isOn && (
        <>
          <div className={styles.bar}>
            <span>
              {items.length} {counted}
            </span>
            <Btn size="sm" variant="secondary" onClick={() => void clearWhenSure(clear)}>
              Очистить
            </Btn>
          </div>
          <JournalList label={title} items={items} empty={empty} />
        </>
      )}
    </Card>
  );
}

export async function clearWhenSure(clear: () => void): Promise<void> {
  if (await confirmAction('Очистить журнал?')) clear();
}
