import { useState } from 'react';

/** The fields of a form. Edited fields keep the typed text, and all others follow the stored values. */
export function useDraft<Fields extends Record<string, string>>(stored: Fields) {
  const [typed, setTyped] = useState<Partial<Fields>>({});
  const fields: Fields = { ...stored, ...typed };

  return {
    fields,
    /** Only the edited fields. */
    typed,
    change: (patch: Partial<Fields>) => setTyped((known) => ({ ...known, ...patch })),
    /** Called when these values were saved. Text that was typed since then stays. */
    settle: (saved: Partial<Fields>) =>
      setTyped((known) => {
        const rest = Object.entries(known).filter(([name, value]) => saved[name] !== value);
        return Object.fromEntries(rest) as Partial<Fields>;
      }),
  };
}
