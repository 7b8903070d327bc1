/** Prepares messages and chats from the service before they are stored or shown. */

import type { Chat } from '../records/chat';
import type { Message, ReplyInfo } from '../records/message';
import { findChat } from '../stores/chat-store';
import { DECRYPTION_FAILED_TEXT, isEncryptedText } from './cipher';
import { decryptTextFromPeer, fetchPeerPublicKey } from './peer-keys';

/** Shown in the chat list when the last message cannot be decrypted. */
export const HIDDEN_PREVIEW = 'Новое сообщение';

/** Adds the author's name to a bot's messages, and decrypts the texts of a secret chat. */
export async function prepareMessages(chatId: string, messages: Message[]): Promise<Message[]> {
  const chat = findChat(chatId);
  if (chat?.kind !== 'bot') return decryptSecretMessages(chatId, messages);
  return messages.map((message) => (message.from === 'them' ? { ...message, author: chat.name } : message));
}

async function decryptSecretMessages(chatId: string, messages: Message[]): Promise<Message[]> {
  const chat = findChat(chatId);
  if (chat?.kind !== 'secret' || !messages.some(holdsEncryptedText)) return messages;

  const decrypt = async (text: string) =>
    chat.peerId ? decryptTextFromPeer(text, chat.peerId) : DECRYPTION_FAILED_TEXT;
  return Promise.all(
    messages.map((message) => (holdsEncryptedText(message) ? decryptMessage(message, decrypt) : message)),
  );
}

/** Decrypts the last message of a secret chat for the chat list. */
export async function decryptSecretPreview(chat: Chat): Promise<Chat> {
  if (chat.kind !== 'secret' || !chat.peerId || !isEncryptedText(chat.preview)) return chat;
  const hasKey = (await fetchPeerPublicKey(chat.peerId)) !== null;
  return { ...chat, preview: hasKey ? await decryptTextFromPeer(chat.preview, chat.peerId) : HIDDEN_PREVIEW };
}

type Decrypt = (text: string) => Promise<string>;

async function decryptMessage(message: Message, decrypt: Decrypt): Promise<Message> {
  const { text, caption, replyTo } = message;
  const plainText = isEncryptedText(text) ? await decrypt(text) : text;
  const plain: Message = { ...message, text: plainText };
  if (isEncryptedText(caption)) plain.caption = caption === text ? plainText : await decrypt(caption);
  if (replyTo) plain.replyTo = await decryptReply(replyTo, decrypt);
  return plain;
}

async function decryptReply(reply: ReplyInfo, decrypt: Decrypt): Promise<ReplyInfo> {
  const plain = { ...reply };
  if (isEncryptedText(reply.text)) plain.text = await decrypt(reply.text);
  if (isEncryptedText(reply.quote)) plain.quote = await decrypt(reply.quote);
  return plain;
}

const holdsEncryptedText = ({ text, caption, replyTo }: Message): boolean =>
  [text, caption, replyTo?.text, replyTo?.quote].some(isEncryptedText);
