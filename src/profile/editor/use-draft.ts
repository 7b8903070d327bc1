import { useState } from 'react';

/** Fields of a form over what is stored: only those that the user has touched keep what was typed. */
export function useDraft<Fields extends Record<string, string>>(stored: Fields) {
  const [typed, setTyped] = useState<Partial<Fields>>({});
  const fields: Fields = { ...stored, ...typed };

  return {
    fields,
    change: (patch: Partial<Fields>) => setTyped((known) => ({ ...known, ...patch })),
    /** These values are saved; whatever was typed since then stays. */
    settle: (saved: Partial<Fields>) =>
      setTyped((known) => {
        const rest = Object.entries(known).filter(([name, value]) => saved[name] !== value);
        return Object.fromEntries(rest) as Partial<Fields>;
      }),
  };
}
