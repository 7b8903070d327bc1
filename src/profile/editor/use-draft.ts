import { useRef, useState } from 'react';
import { useUnsavedForm } from '../../ui/layers/covers';

/**
 * The fields of a form. Edited fields keep the typed text, and all others follow the stored values. `isSaving` tells
 * whether the edited fields are being saved as they are now.
 */
export function useDraft<Fields extends Record<string, string>>(
  stored: Fields,
  isSaving: (typed: Partial<Fields>) => boolean,
) {
  const [typed, setTyped] = useState<Partial<Fields>>({});
  /** The same, for answers that arrive after more was typed. */
  const latest = useRef(typed);
  const keep = (fields: Partial<Fields>) => {
    latest.current = fields;
    setTyped(fields);
  };

  useUnsavedForm(Object.entries(typed).some(([name, value]) => value !== stored[name]) && !isSaving(typed));

  return {
    fields: { ...stored, ...typed } as Fields,
    /** Only the edited fields. */
    typed,
    change: (patch: Partial<Fields>) => keep({ ...latest.current, ...patch }),
    /** Call this when these values were saved. Text that was typed since then stays. Returns whether there is none. */
    settle: (saved: Partial<Fields>): boolean => {
      const rest = Object.entries(latest.current).filter(([name, value]) => saved[name] !== value);
      keep(Object.fromEntries(rest) as Partial<Fields>);
      return rest.length === 0;
    },
  };
}
