import type { ReactNode } from 'react';

const PLACE = { display: 'contents' };

/** Screen readers read what appears inside. It must be there before, so put the condition inside it. */
export const Announced = ({ children }: { children: ReactNode }) => (
  <div aria-live="polite" style={PLACE}>
    {children}
  </div>
);
