import { useState } from 'react';

type PanelId = 'time-format' | 'app-icon' | 'quick-reactions' | 'double-tap';

export interface OpenPanel {
  isOpen: (id: PanelId) => boolean;
  toggle: (id: PanelId) => void;
  /** Makes a choice the end of its panel. */
  closeAfter: <Value>(choose: (value: Value) => void) => (value: Value) => void;
}

/** The choice that is open below its row: one at a time. */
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
