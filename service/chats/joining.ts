/*
 * Finds what a path value refers to and lets a user into that chat or bot. The lookup and the
 * joining are separate steps: findByHandleOrId gives a kind with an id, and join turns these into
 * a row, checks access and returns the chat. Joining again is harmless, because an existing member
 * gets the same chat back without a new announcement.
 */
import { forbidden, notFound } from '../http/api-error.ts';
import { readId } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { ChatRow, UserRow } from '../state/records.ts';
import { isOpen } from './access.ts';
import { announceChat } from './announce.ts';
import { type BotRow, bots, findBotChat, openBotChat } from '../bots/bot-rows.ts';
import { addMember } from './create-chat.ts';
import { findHandleOwner, type HandleOwner } from '../people/claim-handle.ts';

/** The owner of a value from a path. Digits are an id of the given kind, everything else is a handle. */
export function findByHandleOrId(service: Service, value: string, kind: 'chat' | 'bot'): HandleOwner | undefined {
  const id = readId(value);
  if (id === undefined) return findHandleOwner(service, value);
  // An id is checked for existence, so an unknown number gives undefined just as an unknown handle
  // can.
  const exists = kind === 'chat' ? service.chats.chat(id) : bots(service).has(id);
  return exists ? { kind, id } : undefined;
}

/** Adds the user to a chat or bot. Private ones require an invitation. */
export function join(service: Service, user: UserRow, owner: HandleOwner | undefined, invited = false): ChatRow {
  const bot = owner?.kind === 'bot' ? bots(service).get(owner.id) : undefined;
  if (bot) return joinBot(service, user, bot, invited);
  const chat = owner?.kind === 'chat' ? service.chats.chat(owner.id) : undefined;
  // Also reached for a missing owner, for a user's handle and for a bot that no longer has a row.
  if (!chat) throw notFound('Такого чата нет');
  // Must come before the access check: members of a closed chat need no invitation to get it back.
  if (service.chats.member(chat.id, user.id)) return chat;
  if (!isOpen(chat) && !invited) throw forbidden('Это закрытый чат: войти можно только по приглашению');
  addMember(service, chat, { userId: user.id });
  announceChat(service, chat);
  return chat;
}

function joinBot(service: Service, user: UserRow, bot: BotRow, invited: boolean): ChatRow {
  if (!bot.enabled) throw forbidden('Этот бот сейчас выключен');
  // Read before openBotChat, since afterwards a chat exists in either case and a first start could
  // not be told from a repeated one.
  const known = findBotChat(service, user.id, bot.id) !== undefined;
  if (!known && !invited && bot.visibility === 'private' && bot.ownerId !== user.id) {
    throw forbidden('Это закрытый бот: запустить его можно только по приглашению');
  }
  const chat = openBotChat(service, user.id, bot.id);
  if (!known) announceChat(service, chat);
  return chat;
}
