import { useState } from 'react';

type PanelId = 'time-format' | 'app-icon' | 'quick-reactions' | 'double-tap';

export interface OpenPanel {
  isOpen: (id: PanelId) => boolean;
  toggle: (id: PanelId) => void;
  /** Wraps a function that saves a choice, so that the panel closes after it. */
  closeAfter: <Value>(choose: (value: Value) => void) => (value: Value) => void;
}

/** The open panel below a settings row. Only one is open at a time. */
export function useOpenPanel(): OpenPanel {
  const [open, setOpen] = useState<PanelId | null>(null);
  return {
    isOpen: (id) => id === open,
    toggle: (id) => setOpen(id === open ? null : id),
    closeAfter: (choose) => (value) => {
      choose(value);
      setOpen(null);
    },
  };
}
