import { useEffect, useRef, useState } from 'react';
import { getChatWebBase } from '../core/connection/bases';
import { usePagePath } from '../core/page-address';
import { useSettingsStore } from '../core/stores/settings-store';
import { decodePathPart } from '../core/text/safe-path';
import { hasSettingsPage } from '../settings/settings-pages';
import { addressOnScreen, showAddress } from './navigation/address';
import { handleLink } from './navigation/handle-link';
import { openSettings } from './navigation/settings-section';
import { hasScreen } from './screens';
import { navigateToMessage, patchShell, readShell, resetShell, type ShellState, whenSignedIn } from './shell-state';

/** Opens the screen that the address names: at the start, and when another part of the app changes the address. */
export function useShellAddress(): void {
  // Runs during rendering, so that the first frame already shows the chat.
  useState(() => resetShell(readChatAddress()));
  const path = usePagePath();
  const hasSettings = useSettingsStore((state) => state.settings !== null);
  const isStarting = useRef(true);

  useEffect(() => {
    const isOwnWrite = path === addressOnScreen();
    if (!isOwnWrite && !path.startsWith('/settings')) followAddress();
    if (!hasSettings) return;
    if (!isOwnWrite && path.startsWith('/settings')) followSettingsAddress(isStarting.current);
    isStarting.current = false;
  }, [path, hasSettings]);
}

function followAddress(): void {
  const chat = readChatAddress();
  if (location.pathname.startsWith('/c/')) whenSignedIn(() => void openChannelPage());
  else if (!chat.activeChatId && location.pathname !== '/') showAddress({ replace: true });
  else if (chat.activeChatId !== readShell().activeChatId) patchShell({ route: 'chats', ...chat });
}

/** "/m/17?message=305" opens a chat at a message. "/m/17?comments=305" opens the comments of a post. */
function readChatAddress(): Partial<ShellState> {
  const [, part] = /^\/(?:m|chats)\/([^/]+)/.exec(location.pathname) ?? [];
  if (!part) return { activeChatId: null };
  const activeChatId = decodePathPart(part);
  const query = new URLSearchParams(location.search);
  const messageId = query.get('message') ?? query.get('messageId') ?? '';
  const postId = query.get('comments') ?? '';
  return {
    activeChatId,
    messageNavigation: /^\d+$/.test(messageId) ? navigateToMessage(activeChatId, messageId) : null,
    initialCommentPostId: /^[1-9]\d*$/.test(postId) ? postId : undefined,
  };
}

/** "/c/news/305" opens the main screen with this post of a channel. */
async function openChannelPage(): Promise<void> {
  await handleLink(getChatWebBase() + location.pathname);
  showAddress({ replace: true });
}

/** At the start, these addresses work only for new users. Users with a customized interface start with the chats. */
function followSettingsAddress(isStarting: boolean): void {
  const section = location.pathname.split('/')[2] ?? '';
  const isConfigured = useSettingsStore.getState().settings?.extendedSettings?.customization?.configured;
  if (!hasScreen('settings') || (isStarting && isConfigured)) showAddress({ replace: true });
  else if (!section || hasSettingsPage(section)) openSettings(section);
}
