/** The common part of the three developer journals. Entries are masked, and then kept on the device, newest first. */

import { create } from 'zustand';
import { readLocalJson, readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { onAccountReset } from '../session';
import { recordsOf } from '../text/values';

export interface JournalEntry {
  id: number;
  /** The time of the entry in milliseconds. */
  ts: number;
}

interface JournalRules<E> {
  storageKey: string;
  limit: number;
  /** Masks an entry. Also runs on stored entries, because older versions had other rules. */
  mask: (entry: E) => E;
  /** Changes within this time are stored together. 0 stores each change at once. */
  storeAfterMs: number;
}

interface Journal<E extends JournalEntry> {
  /** Reads the stored entries. */
  load: () => E[];
  /** Returns the list with one more entry. */
  add: (entries: readonly E[], entry: Omit<E, 'id' | 'ts'>) => E[];
  /** Deletes the stored entries and returns an empty list. */
  clear: () => E[];
}

export function createJournal<E extends JournalEntry>(rules: JournalRules<E>): Journal<E> {
  const { storageKey, limit, mask, storeAfterMs } = rules;
  let lastId = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function store(entries: readonly E[]): void {
    clearTimeout(timer);
    if (storeAfterMs === 0) storeNewest(storageKey, entries);
    else timer = setTimeout(() => storeNewest(storageKey, entries), storeAfterMs);
  }

  return {
    load: () => {
      const entries = readStored(rules);
      lastId = Math.max(0, ...entries.map(({ id }) => Number(id) || 0));
      if (entries.length > 0) store(entries);
      return entries;
    },
    add: (entries, entry) => {
      lastId += 1;
      const added = mask({ ...entry, id: lastId, ts: Date.now() } as E);
      const list = [added, ...entries.slice(0, limit - 1)];
      store(list);
      return list;
    },
    clear: () => {
      clearTimeout(timer);
      storeLocalValue(storageKey, '[]');
      return [];
    },
  };
}

interface SwitchedJournal<E extends JournalEntry> {
  /** Newest first. */
  entries: E[];
  /** While the journal is off, it keeps only failures. */
  enabled: boolean;
  setEnabled: (enabled: boolean) => void;
  push: (entry: Omit<E, 'id' | 'ts'>) => void;
  clear: () => void;
}

interface SwitchedJournalRules<E extends JournalEntry> extends Omit<JournalRules<E>, 'storeAfterMs'> {
  isFailure: (entry: Omit<E, 'id' | 'ts'>) => boolean;
}

/** A journal for frequent entries. Developers switch it on when they need it. */
export function createSwitchedJournal<E extends JournalEntry>({ isFailure, ...rules }: SwitchedJournalRules<E>) {
  const journal = createJournal({ ...rules, storeAfterMs: 1500 });
  const enabledKey = `${rules.storageKey}:enabled`;

  const useJournal = create<SwitchedJournal<E>>()((set, get) => ({
    entries: journal.load(),
    enabled: readLocalValue(enabledKey) === 'true',

    setEnabled: (enabled) => {
      storeLocalValue(enabledKey, String(enabled));
      set({ enabled });
    },
    push: (entry) => {
      if (get().enabled || isFailure(entry)) set({ entries: journal.add(get().entries, entry) });
    },
    clear: () => set({ entries: journal.clear() }),
  }));
  forgetWithAccount(useJournal);
  return useJournal;
}

/** Clears the journal when the account changes. */
export function forgetWithAccount(journal: { getState: () => { clear: () => void } }): void {
  onAccountReset(() => journal.getState().clear());
}

function readStored<E extends JournalEntry>({ storageKey, limit, mask }: JournalRules<E>): E[] {
  try {
    return (recordsOf(readLocalJson(storageKey)) as unknown as E[]).slice(0, limit).map(mask);
  } catch {
    return []; // A damaged journal starts empty.
  }
}

/** Stores as many of the newest entries as the browser has room for. */
function storeNewest(key: string, entries: readonly JournalEntry[]): void {
  const texts = entries.map((entry) => JSON.stringify(entry));
  const storeFirst = (count: number) => storeLocalValue(key, `[${texts.slice(0, count).join(',')}]`);
  if (storeFirst(texts.length)) return;

  let fitting = 0;
  let tooMany = texts.length;
  storeFirst(0);
  while (tooMany - fitting > 1) {
    const count = Math.floor((fitting + tooMany) / 2);
    if (storeFirst(count)) fitting = count;
    else tooMany = count;
  }
}
