/** Maps paths to screens. All screens except the main one load on demand. */

import type { ComponentType, ReactElement } from 'react';
import { AppLoadingScreen } from '../auth/AppLoadingScreen';
import { decodePathPart } from '../core/text/safe-path';
import { LinkLoading } from '../link-pages/LinkPage';
import { late } from '../ui/layers/late';
import { ChannelMessageRouteError } from './ChannelMessageRouteError';
import type { FailureProps } from '../ui/layers/LoadFailure';
import { MessengerShell } from './MessengerShell';
import { MissingPage } from './MissingPage';
import { PageError } from './PageError';

/**
 * `findPage` chooses an entry by `path`, and `viewOf` runs the same pattern again to get its first
 * group. The patterns must stay without the `g` flag, which would make `test` and `exec` remember
 * a position between calls.
 */
export interface Page {
  /** The part that its group matches is passed to `view`. */
  path: RegExp;
  /**
   * Gets an empty string if the pattern has no group or the group matched nothing.
   */
  view: (part: string) => ReactElement;
  title?: string;
  description?: string;
  /** Hides the page from search engines. */
  isUnlisted?: boolean;
  /** Shown instead of the general message when the page fails. */
  errorView?: ComponentType<FailureProps>;
}

/**
 * The loader picks the named export, so it resolves with the component and not with the module.
 */
const LoginPage = late(
  () => import('../auth/LoginPage').then((module) => module.LoginPage),
  AppLoadingScreen,
  PageError,
);
const QrLoginApprovalPage = late(
  () => import('../auth/qr/QrLoginApprovalPage').then((module) => module.QrLoginApprovalPage),
  AppLoadingScreen,
  PageError,
);
const HandleResolver = late(
  () => import('../link-pages/HandleResolver').then((module) => module.HandleResolver),
  LinkLoading,
  PageError,
);
const InviteShell = late(
  () => import('../link-pages/InviteShell').then((module) => module.InviteShell),
  LinkLoading,
  PageError,
);

const NoteShareInvitePage = late(
  () => import('../notes/NoteShareInvitePage').then((module) => module.NoteShareInvitePage),
  LinkLoading,
  PageError,
);

/**
 * `/c/news/17` opens the main screen, `/c/news` goes to the resolver with "news", and `/c` goes
 * there with an empty handle. `/music` is not a main path, because `m` must be followed by a slash
 * or the end.
 */
const pages: Page[] = [
  // The main screen stays mounted when the address changes between these paths.
  { path: /^\/(?:(?:m|chats|settings)(?:\/.*)?)?$/, view: () => <MessengerShell /> },
  { path: /^\/c\/[^/]+\/\d+\/?$/, view: () => <MessengerShell />, errorView: ChannelMessageRouteError },
  {
    path: /^\/login\/?$/,
    view: () => <LoginPage />,
    title: 'Вход в Таво.Чат · Таво.Чат',
    description: 'Страница входа в аккаунт Таво.Чат.',
    isUnlisted: true,
  },
  { path: /^\/c(?:\/([^/]*)\/?)?$/, view: (handle) => <HandleResolver handle={handle} /> },
  {
    path: /^\/u(?:\/([^/]*)\/?)?$/,
    view: (login) => <HandleResolver handle={login} />,
    title: 'Профиль Таво.Чат · Таво.Чат',
    description: 'Служебная страница открытия профиля Таво.Чат.',
    isUnlisted: true,
  },
  {
    path: /^\/invite(?:\/([^/]*)\/?)?$/,
    view: (token) => <InviteShell token={token} />,
    title: 'Приглашение Таво.Чат · Таво.Чат',
    description: 'Служебная страница приглашения в чат, канал, группу или бота Таво.Чат.',
    isUnlisted: true,
  },
  {
    path: /^\/notes\/invite\/([^/]+)\/?$/,
    // The group needs at least one character, so `/notes/invite/` without a token ends on the
    // missing page. `/invite` without a token still opens its own page, with an empty one.
    view: (token) => <NoteShareInvitePage token={token} />,
    title: 'Приглашение в заметки · Таво.Чат',
    isUnlisted: true,
  },
  { path: /^\/qr-login\/?$/, view: () => <QrLoginApprovalPage />, isUnlisted: true },
];

// Vite replaces this condition with a constant, so a production build contains neither the path
// nor the import.
if (import.meta.env.DEV) {
  const KitPage = late(() => import('../ui/kit/KitPage').then((module) => module.KitPage));
  pages.push({ path: /^\/kit$/, view: () => <KitPage /> });
}

/**
 * The pattern matches every path and has no group, so `viewOf` works with this page as with the
 * others.
 */
const missingPage: Page = { path: /^/, view: () => <MissingPage />, isUnlisted: true };

/** The first page whose path matches. */
export const findPage = (path: string): Page => pages.find((page) => page.path.test(path)) ?? missingPage;

/**
 * Expects the page that `findPage` returned for the same path. For `/u/abc/` the group is "abc",
 * without the closing slash. If the path does not match, the view gets an empty part instead of an
 * error.
 */
export const viewOf = (page: Page, path: string): ReactElement =>
  page.view(decodePathPart(page.path.exec(path)?.[1] ?? ''));
