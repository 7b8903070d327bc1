import { saves } from '../core/api/save-over';
import type { Chat } from '../core/records/chat';
import { patchChat, useChatStore } from '../core/stores/chat-store';
import { uploadMedia } from '../upload/upload-media';
import { type Bot, updateBot } from './bots-api';

/** The changed parts of a profile. All others stay as they are on the service. */
interface BotProfile {
  name?: string;
  description?: string;
  /** A new picture. */
  picture?: File;
}

/** Saves the public profile of a bot, and resolves with it. The chats with the bot show the change at once. */
export async function saveBotProfile(bot: Bot, profile: BotProfile): Promise<Partial<Bot>> {
  const name = profile.name?.trim();
  if (name === '') throw new Error('Имя не может быть пустым');
  const avatarUrl = profile.picture ? await uploadPicture(profile.picture) : undefined;
  const changes = { name, description: profile.description?.trim(), ...(avatarUrl && { avatarUrl }) };
  const saved = await saves.take([`profile of ${bot.username}`], () => updateBot(bot.username, changes));
  const shown = {
    name: saved.name || name || bot.name,
    description: saved.description,
    avatarUrl: saved.avatarUrl ?? avatarUrl,
  };
  showInChats(bot.username, shown);
  return { name: shown.name, description: shown.description, ...(shown.avatarUrl && { avatarUrl: shown.avatarUrl }) };
}

async function uploadPicture(picture: File): Promise<string> {
  const [attachment] = await uploadMedia([picture], undefined, { kind: 'photo' });
  if (!attachment?.url) throw new Error('Не удалось загрузить аватар');
  return attachment.url;
}

function showInChats(username: string, { name, description, avatarUrl }: Partial<Bot>): void {
  const isOfBot = ({ kind, botUsername, login }: Chat) =>
    kind === 'bot' && (botUsername === username || login === username);
  for (const chat of useChatStore.getState().chats.filter(isOfBot)) {
    patchChat(chat.id, { name, description, ...(avatarUrl && { avatar: avatarUrl }) });
  }
}
