/*
 * Handles the avatar of a group or channel, the comments switch of a channel, and the user's block
 * on a bot. The first two need a manager, change the shared chat row and are announced to the
 * whole chat. The bot block needs only membership and stays on the caller's member row.
 */
import { requireManager, requireMember } from './access.ts';
import { announceChat } from './announce.ts';
import { badRequest, forbidden } from '../http/api-error.ts';
import { readText } from '../http/read.ts';
import { mediaUrl, storeMedia } from '../media/media-store.ts';
import type { Service } from '../service.ts';
import { chatFor } from './chat-view.ts';

const PICTURE = /^data:(image\/(?:png|jpeg|webp|gif));base64,([A-Za-z0-9+/]+={0,2})$/;
/**
 * The limit applies to the data URL text, not to the decoded picture. Base64 uses 4 characters for
 * 3 bytes, so this leaves room for about 22.5 MiB of image.
 */
const MAX_PICTURE = 30 * 1024 * 1024;

/** The appearance of a group or channel, its comments, and whether a bot may write. */
export function registerChatProfile(service: Service): void {
  service.route('POST /chats/:chatId/avatar', async ({ user, params, body }) => {
    const { chat } = requireManager(service, user, params.chatId);
    if (chat.type !== 'group' && chat.type !== 'channel') throw forbidden('Этот чат так не изменить');
    // A failed match gives null, and the empty array then leaves mime and bytes undefined, so one
    // check below covers every bad input.
    const [, mime, bytes] = PICTURE.exec(readText(body.dataUrl, MAX_PICTURE)) ?? [];
    if (!mime || !bytes) throw badRequest('Это не картинка, или она слишком большая');
    const name = `avatar.${mime.slice('image/'.length)}`;
    // The chat row changes only after the picture is stored, so a failed upload keeps the old
    // avatar.
    const picture = await storeMedia(
      service,
      { bytes: Buffer.from(bytes, 'base64') },
      { ownerId: user.id, name, mime },
    );
    chat.avatar = mediaUrl(picture);
    announceChat(service, chat);
    return { chat: chatFor(service, user, chat, { allMembers: true }) };
  });

  service.route('PATCH /channels/:chatId/comments', ({ user, params, body }) => {
    const { chat } = requireManager(service, user, params.chatId);
    if (chat.type !== 'channel') throw forbidden('Комментарии есть только в каналах');
    // Anything but true, including a missing value, turns the comments off.
    chat.commentsEnabled = body.enabled === true;
    announceChat(service, chat);
    return {};
  });

  service.route('POST /chats/:chatId/bot/block', ({ user, params, body }) => {
    const { chat, member } = requireMember(service, user, params.chatId);
    if (chat.type !== 'bot') throw badRequest('Это не чат с ботом');
    member.blocked = body.blocked === true;
    // Only the caller is told, because the block is personal. botFor reads it back as blockedByMe.
    announceChat(service, chat, { userIds: [user.id] });
    return {};
  });
}
