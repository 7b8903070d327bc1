/** Which screen a path shows. Each is loaded when it is asked for. */

import { type ComponentType, lazy, type ReactElement } from 'react';
import { decodePathPart } from '../core/text/safe-path';
import type { ErrorViewProps } from './ErrorBoundary';
import { MissingPage } from './MissingPage';

export interface Page {
  /** What its group matches is handed to the view. */
  path: RegExp;
  view: (part: string) => ReactElement;
  title?: string;
  description?: string;
  /** Search engines leave the page alone. */
  isUnlisted?: boolean;
  /** Shown when the page fails, in place of the general message. */
  errorView?: ComponentType<ErrorViewProps>;
}

const MessengerShell = lazy(() => import('./MessengerShell').then((module) => ({ default: module.MessengerShell })));

const pages: Page[] = [
  // One entry for all of them: the main screen stays as it is while its address changes.
  { path: /^\/(?:(?:m|chats|settings)(?:\/.*)?)?$/, view: () => <MessengerShell /> },
];

if (import.meta.env.DEV) {
  const KitPage = lazy(() => import('../ui/KitPage').then((module) => ({ default: module.KitPage })));
  pages.push({ path: /^\/kit$/, view: () => <KitPage /> });
}

const missingPage: Page = { path: /^/, view: () => <MissingPage />, isUnlisted: true };

/** The first page that fits. */
export const findPage = (path: string): Page => pages.find((page) => page.path.test(path)) ?? missingPage;

export const viewOf = (page: Page, path: string): ReactElement =>
  page.view(decodePathPart(page.path.exec(path)?.[1] ?? ''));
