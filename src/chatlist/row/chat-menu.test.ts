/*
 * Checks which entries `buildChatMenuItems` offers for a chat and a place, mainly by comparing
 * labels in order. `labelsOf` builds a minimal chat and a place with the usual options, and each
 * test overrides only what it is about. The other tests press the folder entry after the folder
 * has changed, and compare the labels with the choices for hiding menu items.
 */
import { expect, test, vi } from 'vitest';
import { CONTEXT_MENU_SCOPES } from '../../core/menu-choices';
import type { Chat } from '../../core/records/chat';
import { buildChatMenuItems, type ChatMenuPlace } from './chat-menu';

/**
 * Holds chat 1, the id that the chats in these tests have. The entry that removes a chat from its
 * folder acts only on a member.
 */
const WORK = { id: 'work', name: 'Работа', chatIds: ['1'] };
/**
 * Has folders, a toggle and a select callback, because the entries that need them are otherwise
 * left out. Without `currentFolder`, the fourth entry is about the archive.
 */
const PLACE: ChatMenuPlace = { folders: [WORK], onToggleFolder: async () => {}, onSelect: () => {}, onClose: () => {} };

const labelsOf = (fields: Partial<Chat>, place: Partial<ChatMenuPlace> = {}) => {
  const chat = { id: '1', kind: 'dm', unread: 0, pinned: false, ...fields } as Chat;
  return buildChatMenuItems(chat, { ...PLACE, ...place }).map(({ label }) => label);
};

test.each<[string, Partial<Chat>, string[]]>([
  ['a person', {}, ['Удалить чат']],
  ['the saved messages', { saved: true }, ['Очистить историю', 'Удалить избранное']],
  ['a group of others', { kind: 'group', myRole: 'admin' }, ['Выйти из чата']],
  ['an own group', { kind: 'group', myRole: 'owner' }, ['Удалить группу']],
  ['an own channel', { kind: 'channel', myRole: 'owner' }, ['Удалить канал']],
  ['an own bot', { kind: 'bot', myRole: 'owner' }, ['Удалить бота']],
  ['a bot of others', { kind: 'bot' }, ['Выйти из чата']],
])('the last words of the menu for %s', (_chat, fields, removal) => {
  // The entries that stay the same in every case above: no case sets an unread, pinned, muted or
  // archived flag. Only the removal entries at the end depend on the kind, the role and `saved`.
  const common = ['Отметить непрочитанным', 'Закрепить', 'Отключить уведомления', 'Архивировать'];
  expect(labelsOf(fields)).toEqual([...common, 'Папки чата', 'Выбрать чат', ...removal]);
});

test('the menu offers to undo what was done, and in a folder to remove the chat from it', () => {
  const done = { manualUnread: true, pinned: true, muted: true, archived: true };
  // The first four entries are read, pin, sound and place. Each label names the opposite of the
  // chat's present state.
  expect(labelsOf(done, { folders: [] }).slice(0, 4)).toEqual([
    'Отметить прочитанным',
    'Открепить',
    'Включить уведомления',
    'Разархивировать',
  ]);
  // Index 3 is the place entry. With a current folder and a toggle, it removes the chat from the
  // folder instead of archiving it.
  expect(labelsOf({}, { currentFolder: WORK })[3]).toBe('Убрать из «Работа»');
  expect(labelsOf({ systemVirtual: true })).toEqual([]);
});

test('a chat that another device has removed from the folder is not put back', () => {
  // Has to return a promise, because the menu attaches a `catch` to the result.
  const onToggleFolder = vi.fn(async () => {});
  const removeFrom = (chatIds: string[]) => {
    const chat = { id: '1', kind: 'dm' } as Chat;
    const items = buildChatMenuItems(chat, { currentFolder: { ...WORK, chatIds }, onToggleFolder });
    items.find(({ name }) => name === 'place')?.onClick?.();
  };
  // Chat 1 is not in the folder any more. Toggling would add it, so the press must do nothing.
  removeFrom(['2']);
  expect(onToggleFolder).not.toHaveBeenCalled();
  removeFrom(['1', '2']);
  // Counts the calls of both presses together, so the only call comes from the second one.
  expect(onToggleFolder).toHaveBeenCalledOnce();
});

test('users can hide every item of the menu', () => {
  const scope = CONTEXT_MENU_SCOPES.find(({ scope: name }) => name === 'chats');
  const hideable = new Set(scope?.choices.flatMap(({ labels }) => labels));
  const kinds: Partial<Chat>[] = ['dm', 'group', 'channel', 'bot'].map((kind) => ({ kind: kind as Chat['kind'] }));
  // Four kinds in three variants give 12 chats. The variants bring in the owner's labels, the
  // label for marking as read and those of the saved messages.
  const chats = kinds.flatMap((chat) => [chat, { ...chat, myRole: 'owner', unread: 1 }, { ...chat, saved: true }]);
  const shown = [...chats, { pinned: true, muted: true, archived: true }].flatMap((chat) => labelsOf(chat));
  // Lists the labels that no choice covers, so a failure names them. Submenu labels are not
  // compared, since `labelsOf` reads only the top level.
  expect(shown.filter((label) => !hideable.has(label ?? ''))).toEqual([]);
});
