import { expect, test } from 'vitest';
import type { ChatRights } from '../../core/records/chat-rights';
import type { Message, Poll } from '../../core/records/message';
import { DECRYPTION_FAILED_TEXT } from '../../core/secret/cipher';
import { bubbleLookOf } from './bubble-look';
import { formatMessageTime } from './BubbleMeta';
import { canEditMessage, isOutgoingMessage } from '../can-edit-message';
import { withVote } from '../bodies/poll-votes';

const message = (fields: object) => ({ id: '5', from: 'them', kind: 'text', text: 'Привет', ...fields }) as Message;
const OWNED_CHANNEL: ChatRights = { kind: 'channel', myRole: 'owner' };
const FORWARDED = { from: 'me', authorId: '5' };

test.each([
  ['an own text', { from: 'me' }, undefined, true],
  ['the text of somebody else', {}, { kind: 'group', myRole: 'admin' }, false],
  ['a post of another admin', {}, OWNED_CHANNEL, true],
  ['a post in a channel that was left', { from: 'me' }, { ...OWNED_CHANNEL, isMember: false }, false],
  ['a comment of somebody else', { parentMessageId: '1' }, OWNED_CHANNEL, false],
  ['an own comment', { parentMessageId: '1', from: 'me' }, { kind: 'channel' }, true],
  ['an own sticker', { from: 'me', kind: 'sticker', text: '' }, undefined, false],
  ['an own photo without words', { from: 'me', kind: 'photo', text: '' }, undefined, true],
  ['an own text that could not be decrypted', { from: 'me', text: DECRYPTION_FAILED_TEXT }, undefined, false],
  ['forwarded words of somebody else', { ...FORWARDED, forwardFrom: { type: 'user', id: '7' } }, undefined, false],
  ['forwarded words of a bot', { ...FORWARDED, forwardFrom: { type: 'bot', id: '5' } }, undefined, false],
  ['forwarded own words', { ...FORWARDED, forwardFrom: { type: 'user', id: '5' } }, undefined, true],
  ['an unsent message', { from: 'me', pending: true }, undefined, false],
] as [string, object, ChatRights | undefined, boolean][])('%s: may be changed?', (_, fields, chat, canEdit) => {
  expect(canEditMessage(message(fields), chat)).toBe(canEdit);
});

test('posts of a channel stand on the user’s side if the user runs the channel', () => {
  expect(isOutgoingMessage(message({}), OWNED_CHANNEL)).toBe(true);
  expect(isOutgoingMessage(message({ system: true }), OWNED_CHANNEL)).toBe(false);
  expect(isOutgoingMessage(message({}), { kind: 'channel' })).toBe(false);
});

const GROUP = { isGroupChat: true, showSenderAvatar: true, startsRun: true, areCommentsOn: false, largeEmoji: true };

test.each([
  ['🎉', GROUP, { isEmojiOnly: true, hasAuthor: false }],
  ['🎉', { ...GROUP, showSenderAvatar: false }, { isEmojiOnly: false, hasAuthor: true }],
  ['🎉', { ...GROUP, largeEmoji: false }, { isEmojiOnly: false, hasAuthor: true }],
  ['Привет', { ...GROUP, startsRun: false }, { isEmojiOnly: false, hasAuthor: false }],
])('%s has the right bubble and name in a group', (text, place, look) => {
  expect(bubbleLookOf(message({ text, author: 'Анна' }), place)).toMatchObject(look);
});

test('a picture without a text or other additions fills the whole bubble', () => {
  const photo = { kind: 'photo', text: '', attachments: [{ kind: 'photo' }] };
  const isMediaOnly = (fields: object) => bubbleLookOf(message({ ...photo, ...fields }), GROUP).isMediaOnly;
  expect(isMediaOnly({})).toBe(true);
  const additions = [{ text: 'Озеро' }, { author: 'Анна' }, { reactions: [{}] }, { replyTo: {} }];
  expect(additions.filter(isMediaOnly)).toEqual([]);
});

const poll = (fields: Partial<Poll>) => {
  const options = [1, 2].map((id) => ({ id, text: '', votes: 1 }));
  return { myOptionIds: [], options, multiple: false, ...fields } as unknown as Poll;
};

test.each([
  ['the first vote', poll({}), 1, [1], [2, 1]],
  ['another choice', poll({ myOptionIds: [2] }), 1, [1], [2, 0]],
  ['a vote taken back', poll({ myOptionIds: [1] }), 1, [], [0, 1]],
  ['a second of several', poll({ myOptionIds: [2], multiple: true }), 1, [2, 1], [2, 1]],
])('%s is counted at once', (_, before, optionId, myOptionIds, votes) => {
  const after = withVote(before, optionId);
  expect(after.myOptionIds).toEqual(myOptionIds);
  expect(after.options.map((option) => option.votes)).toEqual(votes);
});

test('the time has the format that the user has chosen', () => {
  expect(formatMessageTime({ time: '21:05' }, true)).toBe('9:05 PM');
  expect(formatMessageTime({ time: '', rawTime: new Date(2024, 1, 1, 7, 3).toISOString() }, false)).toBe('07:03');
  expect(formatMessageTime({ time: 'вчера' }, true)).toBe('вчера');
});
