/*
 * Checks how a comments thread opens, fails and closes on top of a real chat history and the real
 * chat store, with only fetchComments and the toast mocked. The post is already in the store, so
 * open finds it there and needs no page around it. What differs between the tests is the answer of
 * fetchComments and what happens while it is awaited.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { setTray } from '../../composer/attaching/trays';
import { setComposerMode } from '../../composer/composer-modes';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { findMessage, messagesOf, useChatStore } from '../../core/stores/chat-store';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { fetchComments } from '../conversation-api';
import { createChatHistory } from './chat-history';
import { createCommentsThread } from './comments-thread';

vi.mock('../conversation-api', () => ({ fetchComments: vi.fn() }));
vi.mock('../../ui/layers/in-app-toast', () => ({ showInAppToast: vi.fn() }));

const post = { id: '5', from: 'them', kind: 'text', text: 'Ярмарка', time: '' } as Message;

beforeEach(() => {
  useChatStore.setState({ chats: [{ id: '7', kind: 'channel', name: 'Город', unread: 0, messages: [post] } as Chat] });
});

test('comments that cannot be loaded close, and comments on screen stay when the connection breaks', async () => {
  const thread = createCommentsThread(createChatHistory('7'));
  const isOpen = () => thread.state.getState().postId === '5';
  // Nothing was loaded for this post and nothing was begun there, so the failure closes the thread
  // and shows one toast.
  vi.mocked(fetchComments).mockRejectedValueOnce(new Error('No network'));
  await thread.open('5');
  expect([isOpen(), vi.mocked(showInAppToast).mock.calls.length]).toEqual([false, 1]);

  vi.mocked(fetchComments).mockResolvedValueOnce({ page: { messages: [], prevCursor: null }, commentCount: 0 });
  await thread.open('5');
  vi.mocked(fetchComments).mockRejectedValue(new Error('No network'));
  // The second call makes the first one outdated, so only the second may end the loading state.
  // Comments of this post have been loaded once, even though the page was empty, so neither
  // failure closes the thread or adds a toast.
  await Promise.all([thread.open('5'), thread.open('5')]);
  expect(thread.state.getState()).toMatchObject({ postId: '5', isLoading: false });
  expect(showInAppToast).toHaveBeenCalledTimes(1);
});

test.each<[string, () => void, () => void]>([
  [
    'a file',
    () => setTray('7:5', [{ id: 'a', kind: 'photo', name: 'a.png', size: 1, mime: 'image/png' }]),
    () => setTray('7:5', []),
  ],
  ['a recording', () => setComposerMode('7', 'voice'), () => setComposerMode('7', 'text')],
])('comments that cannot be loaded stay open for %s that was begun there', async (_what, begin, end) => {
  const thread = createCommentsThread(createChatHistory('7'));
  vi.mocked(fetchComments).mockRejectedValueOnce(new Error('No network'));
  const opening = thread.open('5');
  // Runs after open has started but before its failure is handled. The thread has no comments, so
  // only what was begun here can keep it open.
  begin();
  await opening;
  end();
  expect(thread.state.getState()).toMatchObject({ postId: '5', isLoading: false });
});

test('comments that are opened again have no gap, wherever the user has read in them before', async () => {
  const comments = (...ids: string[]) => ids.map((id) => ({ ...post, id, parentMessageId: '5' }));
  const answer = { page: { messages: comments('90', '91'), prevCursor: '90' }, commentCount: 90 };
  const thread = createCommentsThread(createChatHistory('7'));
  // Imitates a jump to old comments: 20 and 21 are loaded apart from 90 and 91, with a gap between
  // them.
  const jumpBack = () => {
    thread.pages.noteContext({ messages: comments('20', '21'), prevCursor: '20' });
    useChatStore.getState().mergeMessages('7', comments('20', '21'));
  };
  const idsAfterClosing = () => {
    thread.close();
    return messagesOf('7').map(({ id }) => id);
  };
  vi.mocked(fetchComments).mockResolvedValue(answer);
  await thread.open('5');
  jumpBack();
  expect(thread.messages()).toHaveLength(4);
  // Closing forgets the part before the gap. The post stays despite its lower id, because only
  // messages whose parent is this post are forgotten.
  expect(idsAfterClosing()).toEqual(['5', '90', '91']);

  // The user is back before the newest comments have come.
  vi.mocked(fetchComments).mockReturnValue(new Promise(() => {}));
  // This promise never settles, so the thread is closed while its newest page is still awaited.
  void thread.open('5');
  jumpBack();
  expect(idsAfterClosing()).not.toContain('21');
});

test('an old answer does not undo the number of comments', async () => {
  const { patchMessage } = useChatStore.getState();
  const thread = createCommentsThread(createChatHistory('7'));
  // The count changes from undefined to 2 during the request. As it no longer equals the value
  // read before, the 1 in the answer is not written.
  vi.mocked(fetchComments).mockImplementationOnce(async () => {
    patchMessage('7', '5', { commentCount: 2 });
    return { page: { messages: [], prevCursor: null }, commentCount: 1 };
  });
  await thread.open('5');
  expect(findMessage('7', '5')?.commentCount).toBe(2);
});
