import { type ReactNode, useState } from 'react';

/** Tells screen readers what the others see: each change, but not how it is at first. */
export function HiddenNews({ children }: { children: ReactNode }) {
  const [first] = useState(children);
  const [isNews, setIsNews] = useState(false);
  if (!isNews && children !== first) setIsNews(true);
  return (
    <p className="visually-hidden" aria-live="polite">
      {isNews && children}
    </p>
  );
}
