/*
 * Runs the reaction toggle against the real chat store, with only the service call and the notices
 * mocked. Each test opens a chat with one message, toggles emojis as user 5 and compares the
 * stored reactions with the expected ones. User 7 stands for somebody else. Time is faked, so the
 * pause between two taps passes only when a test moves the clock.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ApiError } from '../../core/api/api-errors';
import { addReaction } from '../../core/api/message-actions-api';
import type { Chat } from '../../core/records/chat';
import type { Message, Reaction } from '../../core/records/message';
import type { User } from '../../core/records/user';
import { useAuthStore } from '../../core/stores/auth-store';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { quickReactionList, toggleReaction } from './message-reactions';

vi.mock('../../core/api/message-actions-api', () => ({ addReaction: vi.fn() }));
vi.mock('../../ui/layers/in-app-toast', () => ({ showInAppToast: vi.fn() }));

const sentReaction = vi.mocked(addReaction);
const toast = vi.mocked(showInAppToast);

/**
 * Must stay numeric, because `toggleReaction` ignores other ids. The first test already uses 101.
 */
let messageId = '100';

const reactions = () => findChat('1')?.messages?.[0]?.reactions;
/**
 * Derives the count from the ids, so both agree: `of('🔥', 5, 7)` has the count 2.
 */
const of = (reaction: string, ...userIds: number[]): Reaction => ({ reaction, count: userIds.length, userIds });

function openChatWith(initial: Reaction[], fields: Partial<Message> = {}): void {
  // A fresh id, since the pause between two taps is counted for each message.
  messageId = String(Number(messageId) + 1);
  const message: Message = {
    id: messageId,
    from: 'them',
    kind: 'text',
    text: '',
    time: '',
    reactions: initial,
    ...fields,
  };
  const chat = {
    id: '1',
    kind: 'dm',
    name: '',
    initials: '',
    color: { bg: '', fg: '' },
    preview: '',
    time: '',
    unread: 0,
  };
  // Replaces the whole chat list, so nothing from the previous test remains in it.
  useChatStore.setState({ chats: [{ ...chat, pinned: false, messages: [message] } as Chat] });
}

beforeEach(() => {
  // Gives code that expects a browser window an object that can at least take listeners and
  // events.
  vi.stubGlobal('window', new EventTarget());
  useAuthStore.setState({ user: { id: '5' } as User });
  vi.useFakeTimers();
  // The default answer is null, which leaves the store untouched. Tests that don't set another
  // answer therefore see only the local change.
  sentReaction.mockReset().mockResolvedValue(null);
  toast.mockReset();
});
afterEach(() => vi.useRealTimers());

describe('reactions', () => {
  it('are added and taken back at once, and a double click counts once', () => {
    // User 5 already has 🔥, so the first tap takes it back and leaves user 7. The second tap comes
    // at the same moment and is ignored.
    openChatWith([of('👍', 7), of('🔥', 5, 7)]);
    toggleReaction(messageId, '🔥');
    toggleReaction(messageId, '🔥');
    expect(reactions()).toEqual([of('👍', 7), of('🔥', 7)]);

    // 400 ms is more than the pause of 350 ms, so the next tap on the same emoji counts again.
    vi.advanceTimersByTime(400);
    toggleReaction(messageId, '🔥');
    toggleReaction(messageId, '🎉');
    // User 5 returns behind user 7, since an added id goes to the end. 🎉 needs no pause after 🔥,
    // as taps are timed per emoji.
    expect(reactions()).toEqual([of('👍', 7), of('🔥', 7, 5), of('🎉', 5)]);
  });

  it('reach the service in their order, and only its last answer counts', async () => {
    openChatWith([]);
    const answer = (...all: Reaction[]) => ({ reactions: all }) as Message;
    // The first answer doesn't know 🔥 yet, and the second has both emojis and also user 7. The
    // final state has to equal the second.
    sentReaction.mockResolvedValueOnce(answer(of('👍', 5))).mockResolvedValueOnce(answer(of('👍', 5, 7), of('🔥', 5)));
    toggleReaction(messageId, '👍');
    toggleReaction(messageId, '🔥');
    await vi.waitFor(() => expect(reactions()).toEqual([of('👍', 5, 7), of('🔥', 5)]));
    expect(sentReaction.mock.calls.map(([, emoji]) => emoji)).toEqual(['👍', '🔥']);
  });

  it('stay while a page or the reaction of somebody else comes without them', () => {
    openChatWith([]);
    // A promise that never settles keeps the reaction pending for the rest of the test.
    sentReaction.mockReturnValueOnce(new Promise(() => {}));
    toggleReaction(messageId, '👍');
    const { mergeMessages, replaceMessage } = useChatStore.getState();
    const message = findChat('1')?.messages?.[0] as Message;
    // The page brings the message with no reactions, yet the pending 👍 must remain visible.
    mergeMessages('1', [{ ...message, reactions: [] }]);
    expect(reactions()).toEqual([of('👍', 5)]);
    // The incoming 🔥 of user 7 is kept, and the pending 👍 is put behind it.
    replaceMessage('1', messageId, { ...message, reactions: [of('🔥', 7)] });
    expect(reactions()).toEqual([of('🔥', 7), of('👍', 5)]);
  });

  it('go back when the service refuses, and the message goes when it is deleted there', async () => {
    openChatWith([of('👍', 7)]);
    // The text of the service's error should reach the user as the body of the notice.
    sentReaction.mockRejectedValueOnce(new ApiError('Реакции выключены', 403));
    toggleReaction(messageId, '🔥');
    await vi.waitFor(() => expect(toast).toHaveBeenCalledWith(expect.objectContaining({ body: 'Реакции выключены' })));
    expect(reactions()).toEqual([of('👍', 7)]);

    vi.advanceTimersByTime(400);
    // The status 404 alone decides that the message is gone, so it leaves the chat and the notice
    // has its own text.
    sentReaction.mockRejectedValueOnce(new ApiError('', 404));
    toggleReaction(messageId, '🔥');
    await vi.waitFor(() => expect(findChat('1')?.messages).toEqual([]));
    expect(toast).toHaveBeenLastCalledWith(expect.objectContaining({ body: 'Сообщение уже удалено' }));
  });

  it('go back to what the service confirmed when several are refused', async () => {
    openChatWith([of('👍', 7)]);
    // The one-time answer serves the first request, 👍. The lasting rejection on the next line then
    // meets 🔥 and 🎉.
    sentReaction.mockResolvedValueOnce({ reactions: [of('👍', 7, 5)] } as Message);
    sentReaction.mockRejectedValue(new ApiError('', 500));
    for (const emoji of ['👍', '🔥', '🎉']) toggleReaction(messageId, emoji);
    await vi.waitFor(() => expect(toast).toHaveBeenCalledTimes(2));
    // Only the confirmed 👍 of user 5 survives; going back to the very first state would lose it.
    expect(reactions()).toEqual([of('👍', 7, 5)]);
    // They show as one.
    expect(new Set(toast.mock.calls.map(([{ id }]) => id)).size).toBe(1);
  });

  it('wait for messages that only this device has', () => {
    // The id is numeric here, so the toggle gets past the id check and stops at the check for
    // `localOnly`.
    openChatWith([], { localOnly: true });
    toggleReaction(messageId, '👍');
    expect(sentReaction).not.toHaveBeenCalled();
    expect(toast).toHaveBeenCalledOnce();
  });

  it('offer the chosen ones first', () => {
    // ❤️ and 🔥 are given by name and lead the row. The usual ones fill it up to seven without
    // repeating them.
    expect(quickReactionList(['heart', 'fire'])).toEqual(['❤️', '🔥', '👍', '😂', '👏', '😢', '😮']);
    expect(quickReactionList(undefined)).toHaveLength(7);
  });
});
