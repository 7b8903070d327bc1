import { useLayoutEffect } from 'react';
import type { Page } from './pages';

/** The title and description of the document before a page sets its own. */
const SITE_TITLE = document.title;
const SITE_DESCRIPTION = document.querySelector<HTMLMetaElement>('meta[name="description"]')?.content ?? '';

/** Sets the title and description of the page for browsers and search engines. */
export function usePageHead({ title = SITE_TITLE, description = SITE_DESCRIPTION, isUnlisted = false }: Page): void {
  useLayoutEffect(() => {
    document.title = title;
    setMeta('description', description);
    setMeta('robots', isUnlisted ? 'noindex, nofollow' : 'all');
  }, [title, description, isUnlisted]);
}

function setMeta(name: string, content: string): void {
  const known = document.querySelector<HTMLMetaElement>(`meta[name="${name}"]`);
  const meta = known ?? document.head.appendChild(Object.assign(document.createElement('meta'), { name }));
  meta.content = content;
}
