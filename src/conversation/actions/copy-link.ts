/*
 * Two menu actions that put a web address on the clipboard. They differ in the path, built from
 * the chat's id or from the channel's handle, and share `copyLink`, which adds the base and
 * reports the outcome.
 */
import { getChatWebBase } from '../../core/connection/bases';
import { MESSAGE_MENU } from '../../core/menu-labels';
import { isNumericId } from '../../core/text/ids';
import { messagePath, postPath } from '../../message/text/link-builder';
import { copyTextToClipboard } from '../../platform/browser/clipboard';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import type { MessageAction } from './message-action';

export const copyMessageLink: MessageAction = {
  label: MESSAGE_MENU.copyMessageLink,
  icon: 'link',
  isAdvanced: true,
  // Both ids become part of the path, so both have to be numeric.
  isOffered: ({ chat, message }) => isNumericId(chat.id) && isNumericId(message.id),
  run: ({ chat, message }) => void copyLink(messagePath({ chatId: chat.id, messageId: message.id }), 'Ссылка'),
};

/** Copies an address of the post that anybody can open if the channel is public. */
export const copyPostLink: MessageAction = {
  label: MESSAGE_MENU.copyPostLink,
  icon: 'link',
  isAdvanced: true,
  isOffered: ({ chat, message }) => chat.kind === 'channel' && isNumericId(message.id),
  run: ({ chat, message }) => {
    // The first name that is not empty wins: login, then `openHandle`, then the id.
    const handle = chat.login || chat.openHandle || chat.id;
    void copyLink(postPath({ handle, messageId: message.id }), 'Ссылка на пост');
  },
};

/**
 * The wording relies on both names being feminine and beginning with «Ссылка»: a failure turns the
 * second into «Не удалось скопировать ссылку на пост».
 */
async function copyLink(path: string, name: 'Ссылка' | 'Ссылка на пост'): Promise<void> {
  const isCopied = await copyTextToClipboard(getChatWebBase() + path);
  if (isCopied) showInAppToast({ body: `${name} скопирована`, tone: 'success' });
  else showInAppToast({ body: `Не удалось скопировать ${name.replace('Ссылка', 'ссылку')}`, tone: 'error' });
}
