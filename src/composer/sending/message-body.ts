import { getChat } from '../../core/api/chats-api';
import { encryptForPeer } from '../../core/secret/cipher';
import { ensureDeviceKeyPair, uploadSecretChatPublicKey } from '../../core/secret/device-keys';
import { readPeerPublicKey } from '../../core/secret/peer-keys';
import { findChat } from '../../core/stores/chat-store';

/** A text of a secret chat cannot be encrypted. Another attempt would not help. */
export class SecretTextError extends Error {}

/** The text for the service: trimmed, and encrypted in secret chats. */
export async function prepareMessageBody(chatId: string, text: string): Promise<string> {
  const plain = text.trim();
  if (!plain) return plain;
  // A chat that is not loaded may be secret, so its data is needed.
  const chat = findChat(chatId) ?? (await getChat(chatId));
  if (!chat) throw new Error('Чат не найден');
  return chat.kind === 'secret' ? encryptFor(chat.peerId, plain) : plain;
}

async function encryptFor(peerId: string | undefined, text: string): Promise<string> {
  const fail = (cause: unknown) => {
    throw new SecretTextError('Секретный чат: не удалось зашифровать сообщение', { cause });
  };
  await ensureDeviceKeyPair().catch(fail);
  const [publicKey] = await Promise.all([peerId ? readPeerPublicKey(peerId) : null, uploadSecretChatPublicKey()]);
  if (!publicKey) {
    throw new SecretTextError('Секретный чат: не получен ключ шифрования собеседника — сообщение не отправлено');
  }
  return encryptForPeer(text, publicKey).catch(fail);
}
