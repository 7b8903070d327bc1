/*
 * Turns a public handle into a card and, on the button press, into the address of a chat page.
 * `useLinkTarget` drives both steps: it loads the target through `findHandle`, then runs
 * `openResolvedHandle` when the visitor presses the button. Failures on either path are thrown as
 * `Refusal`, because the hook turns those into a shown reason and rethrows other errors. A chat
 * that has to be fetched, created or previewed is put into the chat store before its address is
 * returned.
 */
import { errorStatus } from '../core/api/api-errors';
import { createPrivateChat, ensureSavedChat, joinPublicBot } from '../core/api/chats-api';
import { type ResolvedHandle, resolveHandle } from '../core/api/people-api';
import type { Chat } from '../core/records/chat';
import { publicPreviewToChat } from '../core/records/public-preview';
import { useChatStore } from '../core/stores/chat-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { LinkFailure, LinkTarget } from './LinkCard';
import { LinkLoading, LinkPage } from './LinkPage';
import { orRefuse, Refusal } from '../ui/layers/refusals';
import { useLinkTarget } from './use-link-target';

/**
 * The page of a public link, for example "/c/gorod" or "/u/anna". Shows the chat or person and opens it in the main
 * screen.
 */
export function HandleResolver({ handle }: { handle: string }) {
  // `findHandle` is defined outside the component, so it stays the same function between renders.
  // An inline function would make the hook request the handle after every render.
  const { target, refusal, isSignedIn, isOpening, isLoading, open } = useLinkTarget(handle, findHandle);

  if (isLoading) return <LinkLoading />;
  if (!target) {
    // Used when there is no refusal: the handle is empty and was not requested, or the answer was
    // null.
    const reason = handle ? `@${handle} не существует` : 'В ссылке нет логина. Попросите прислать её ещё раз.';
    return <LinkFailure title="Не найдено" reason={refusal?.message ?? reason} detail={refusal?.reason} />;
  }
  const button = isSignedIn ? 'Открыть' : 'Войти и открыть';
  return (
    <LinkPage>
      <LinkTarget
        name={target.name ?? `@${handle}`}
        avatar={target.avatar}
        subtitle={describe(target, handle)}
        note={isClosed(target) ? 'Открыть можно только по пригласительной ссылке.' : undefined}
        button={isOpening ? 'Открываем...' : button}
        isBusy={isOpening}
        onOpen={() => void open(() => openResolvedHandle(target, handle))}
      />
    </LinkPage>
  );
}

async function findHandle(handle: string): Promise<ResolvedHandle | null> {
  try {
    return (await resolveHandle(handle, { httpOnly: true })).resolved;
  } catch (error) {
    // A 404 is a definite answer, so it gets its own sentence without the error. Other failures
    // pass the error along as the cause.
    if (errorStatus(error) === 404) throw new Refusal(`@${handle} не существует`);
    throw new Refusal('Не удалось открыть ссылку', error);
  }
}

/** Joins, previews or creates the chat of a handle. Resolves with the page that shows it. */
async function openResolvedHandle(resolved: ResolvedHandle, handle: string): Promise<string> {
  // The order of the cases matters. Bots come first, then closed chats are refused, then public
  // chats of non-members are previewed. The plain `chatId` case must follow these, or it would
  // send non-members straight to the chat page.
  const { kind, botId, chatId, userId, isMember, name, avatar } = resolved;
  if (kind === 'bot' && botId) return pageOf(await orRefuse(FAILED, joinPublicBot(botId)));
  if (isClosed(resolved)) {
    throw new Refusal('Это частный чат. Вход доступен только по уникальной пригласительной ссылке.');
  }
  // Opening a public group or channel does not join it. The chat is built from the resolved
  // handle, marked as not joined, and no request is made.
  if (chatId && !isMember && (kind === 'group' || kind === 'channel')) {
    const known = { id: Number(chatId), type: kind, title: name ?? '', login: handle, handle, avatar };
    return pageOf(publicPreviewToChat({ ...known, visibility: 'public', isMember: false }));
  }
  if (chatId) return `/m/${chatId}`;
  if (kind === 'user' && userId) {
    // The chat with oneself is the saved messages.
    const isOwn = userId === getSignedInUserId();
    // Without a known `chatId`, a private chat is requested for the person.
    return pageOf(await orRefuse(FAILED, isOwn ? ensureSavedChat() : createPrivateChat(userId)));
  }
  throw new Refusal(FAILED);
}

const FAILED = 'Не удалось открыть чат';

/**
 * Stores the chat before giving its address, so the store already holds it when the page opens. A
 * null chat becomes a refusal.
 */
function pageOf(chat: Chat | null): string {
  if (!chat) throw new Refusal(FAILED);
  useChatStore.getState().upsertChat(chat);
  return `/m/${chat.id}`;
}

/** Whether the chat accepts no new members. Bots decide this themselves. */
const isClosed = ({ kind, visibility, isMember }: ResolvedHandle): boolean =>
  (kind === 'group' || kind === 'channel') && visibility === 'private' && !isMember;

const KINDS = { channel: 'Канал', group: 'Группа', bot: 'Бот', user: 'Пользователь' };

function describe({ kind, projectOfficial, official, visibility }: ResolvedHandle, handle: string): string {
  const officialMark = official && 'официальный';
  const marks = [
    KINDS[kind],
    `@${handle}`,
    projectOfficial ? 'системный' : officialMark,
    visibility === 'private' && 'частный',
  ];
  return marks.filter(Boolean).join(' · ');
}
