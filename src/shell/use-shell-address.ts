import { useEffect, useState } from 'react';
import { isSettingsSectionId } from '../core/settings-sections';
import { useSettingsStore } from '../core/stores/settings-store';
import { decodePathPart } from '../core/text/safe-path';
import { showAddress } from './navigation/address';
import { openSettings } from './navigation/settings-section';
import { hasScreen } from './screens';
import { navigateToMessage, resetShell, type ShellState } from './shell-state';

/** Opens what the address names when the main screen starts. From then on the address follows the screen. */
export function useShellAddress(): void {
  // While rendering, so that the chat is there in the first frame.
  useState(() => resetShell(readChatAddress()));

  const hasSettings = useSettingsStore((state) => state.settings !== null);
  useEffect(() => {
    if (hasSettings) followSettingsAddress();
  }, [hasSettings]);
}

/** "/m/17?message=305" opens a chat at a message, "/m/17?comments=305" the comments of a post. */
function readChatAddress(): Partial<ShellState> {
  const [, part] = /^\/(?:m|chats)\/([^/]+)/.exec(location.pathname) ?? [];
  if (!part) return {};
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

/** Addresses of the settings serve newcomers; whoever has shaped the interface starts with the chats. */
function followSettingsAddress(): void {
  const [, page, section = ''] = location.pathname.split('/');
  if (page !== 'settings') return;
  const isConfigured = useSettingsStore.getState().settings?.extendedSettings?.customization?.configured;
  if (isConfigured || !hasScreen('settings')) showAddress({ replace: true });
  else if (!section || isSettingsSectionId(section)) openSettings(section);
}
