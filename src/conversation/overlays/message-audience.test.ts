/*
 * Checks how readers and reactions merge into one list of people, and what stands for a person
 * whose names are missing.
 */
import { expect, test } from 'vitest';
import { mergeAudience, viewerInitials, viewerName } from './message-audience';

test('readers come first, and each person appears once with all reactions', () => {
  const anna = { id: '1', username: 'Анна' };
  const oleg = { id: '2', login: 'oleg' };
  // Anna has 👍 twice, once stored as 'like', and keeps it once. Oleg only reacted, so he follows
  // her, although 'like' lists him first.
  const viewers = mergeAudience({
    readers: [{ ...anna, readAt: '2025-06-12T10:00:00Z' }],
    reactions: [
      { reaction: 'like', users: [oleg, anna] },
      { reaction: '🦉', users: [anna] },
      { reaction: '👍', users: [anna] },
    ],
  });
  expect(viewers).toEqual([
    { ...anna, readAt: '2025-06-12T10:00:00Z', reactions: ['👍', '🦉'] },
    { ...oleg, reactions: ['👍'] },
  ]);
});

test('people without a name are shown with their id', () => {
  expect([viewerName({ id: '7' }), viewerInitials({ id: '7' })]).toEqual(['Пользователь 7', '·']);
  expect([viewerName({ id: '7', login: 'oleg' }), viewerInitials({ id: '7', login: 'oleg' })]).toEqual(['oleg', 'OL']);
});
