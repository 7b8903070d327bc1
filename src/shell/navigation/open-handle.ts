/*
 * Finds what a handle stands for and opens it. A request is first matched against the signed-in
 * user and the chats in the store; without a match, the service is asked, and its answer is either
 * a chat or a person. Chats go through openRecord, while a person opens as a chat or a profile,
 * depending on the kind in the request. Steps that fail for a known reason throw a HandleError
 * through fail, and openHandle turns errors into a toast.
 */
import { listChats, withoutVisits } from '../../chatlist/chat-sections';
import { getChat, joinPublicBot, joinPublicChat } from '../../core/api/chats-api';
import { isAppOnline } from '../../core/api/online';
import { type ResolvedHandle, resolveHandle } from '../../core/api/people-api';
import { getPublicChatPreview } from '../../core/api/public-chats';
import type { AppEvents } from '../../core/events';
import type { Chat } from '../../core/records/chat';
import { botPreviewId } from '../../core/records/chat-id';
import { normalizeLogin } from '../../core/records/official-accounts';
import { botToPublicPreview, publicPreviewToChat } from '../../core/records/public-preview';
import { useAuthStore } from '../../core/stores/auth-store';
import { useChatStore } from '../../core/stores/chat-store';
import { firstTwoLetters } from '../../core/text/initials';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { loadToOpen, noneIfRefused } from './load-chat';
import { openChat, whyNotOpened } from './open-chat';
import { openChatWith } from './open-person';
import { openUserProfile } from './open-profile';
import { openRecord } from './open-public-chat';

type HandleRequest = AppEvents['chat-open-handle'];

/** Opens the chat, bot or person with this handle ("@news"). Tells the user if there is none. */
export async function openHandle(request: HandleRequest): Promise<void> {
  const { handle } = request;
  if (!handle || openKnown(request)) return;
  try {
    // If the user goes on to something else, this never resolves, so a late answer neither opens a
    // chat nor shows a toast.
    const { chat, person } = await loadToOpen(() => findTarget(handle));
    if (chat) openRecord(chat);
    else openFoundPerson(request, person);
  } catch (error) {
    const body = error instanceof HandleError ? error.message : whyNotOpened(error);
    showInAppToast({ title: `@${handle}`, body, tone: 'error' });
  }
}

/** A refusal whose message can be shown to the user. Asking again would not help. */
class HandleError extends Error {
  readonly status = 404;
}

/** Opens a chat that this device already knows, without a request. */
function openKnown({ handle, kind, userId, name, avatar }: HandleRequest): boolean {
  const login = normalizeLogin(handle);
  const { user } = useAuthStore.getState();
  // The user's own handle leads to their profile whatever the kind, so this test comes before the
  // search in the chats.
  if (user && normalizeLogin(user.username) === login) {
    openUserProfile(user.id);
    return true;
  }
  const { chats } = useChatStore.getState();
  // Nobody tells the user when the others change their logins, and somebody else may have them by now.
  const known = isAppOnline() ? withoutVisits(listChats(chats, true)) : chats;
  const chat = known.find((one) => normalizeLogin(one.login) === login);
  if (chat) {
    // Unless a chat is asked for, a direct chat leads to the profile of its person, while a group,
    // channel or bot opens itself.
    if (kind === 'chat' || isShared(chat)) openChat(chat.id);
    else openUserProfile(chat.peerId ?? chat.id);
    return true;
  }
  // With a user id, the request itself holds enough to open the chat. Otherwise false sends
  // openHandle on to the service.
  if (kind !== 'chat' || !userId) return false;
  openPerson(userId, { login, name, avatar });
  return true;
}

const isShared = ({ kind }: Pick<Chat, 'kind'>): boolean => kind === 'group' || kind === 'channel' || kind === 'bot';

/**
 * Exactly one of the two is set, so a test of chat also tells the compiler whether there is a
 * person.
 */
type Target = { chat: Chat; person?: undefined } | { chat?: undefined; person: ResolvedHandle };

async function findTarget(handle: string): Promise<Target> {
  // Any failure of the first attempt leads to one over HTTP only, and only the error of the second
  // reaches the caller.
  const { chat, resolved } = await resolveHandle(handle).catch(() => resolveHandle(handle, { httpOnly: true }));
  if (chat) return { chat };
  if (!resolved) fail('Чат или пользователь не найден');
  if (resolved.kind === 'user') return { person: resolved };
  return { chat: await (resolved.kind === 'bot' ? loadBot(handle, resolved) : loadSharedChat(resolved)) };
}

function openFoundPerson({ handle, kind }: HandleRequest, person: ResolvedHandle): void {
  const { userId, login, name, avatar } = person;
  if (!userId) fail('Не удалось открыть чат');
  if (kind === 'chat') openPerson(userId, { login: normalizeLogin(login || person.handle || handle), name, avatar });
  else openUserProfile(userId);
}

function openPerson(userId: string, { login, name, avatar }: { login: string; name?: string; avatar?: string }): void {
  const shownName = name?.trim() || `@${login}`;
  const initials = firstTwoLetters(shownName.replace(/^@/, ''));
  openChatWith(userId, { login, name: shownName, initials, avatar });
}

async function loadSharedChat({ chatId }: ResolvedHandle): Promise<Chat> {
  if (!chatId) fail(CLOSED_CHAT);
  // Only a refusal counts as no record here. Other errors pass through, so that loadToOpen can ask
  // again.
  const own = await getChat(chatId).catch(noneIfRefused);
  if (own && own.isMember !== false) return own;
  const preview = await getPublicChatPreview(chatId).catch(noneIfRefused);
  return publicPreviewToChat(preview ?? fail('Нет доступа к этому чату')) ?? fail('Чат не найден');
}

/** A bot that the user has not started opens as a preview with a start button. */
async function loadBot(handle: string, { chatId, botId, isMember, ...bot }: ResolvedHandle): Promise<Chat> {
  // With chat "5" and bot "9", a member gets "5" and anyone else the preview id of "9". Without a
  // bot id, the chat id serves both.
  const id = chatId && (isMember || !botId) ? chatId : botId && botPreviewId(botId);
  if (!id) fail(CLOSED_CHAT);
  if (!isMember) {
    const { name, avatar, visibility, enabled } = bot;
    const username = bot.handle || bot.login || normalizeLogin(handle);
    const shownName = name || `@${normalizeLogin(handle)}`;
    const preview = { chatId: id, botId, name: shownName, username, avatar, visibility, enabled };
    return botToPublicPreview(preview) ?? fail('Не удалось открыть бота');
  }
  const join = () => (botId ? joinPublicBot(botId) : joinPublicChat(id));
  // Joining is tried only when the record could not be loaded.
  const chat = (await getChat(id).catch(() => null)) ?? (await join().catch(() => null));
  return chat ?? fail('Не удалось запустить бота');
}

const CLOSED_CHAT = 'Это закрытый чат — нужен доступ или приглашение';

/**
 * The declared return type never lets the compiler treat values as present after a check that
 * calls this.
 */
function fail(message: string): never {
  throw new HandleError(message);
}
