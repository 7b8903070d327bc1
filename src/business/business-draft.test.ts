import { describe, expect, it } from 'vitest';
import { DEFAULT_WORK_HOURS, isWholeReply, readBusinessDraft, tidyReply, toBusinessSettings } from './business-draft';

describe('the business settings', () => {
  it('are saved as they were loaded, including fields that the page does not show', () => {
    const loaded = {
      plan: 'pro',
      profile: { category: 'Кафе', email: 'a@b.ru', workHours: { mon: { open: 1 } } },
      greeting: { enabled: true, text: '' },
      quickReplies: [{ id: 7, shortcut: '/price', text: '', attachments: [{ kind: 'photo' }], pinned: true }],
    };
    const draft = readBusinessDraft(loaded);
    expect(draft.hours.mon).toEqual({ open: true, start: '09:00', end: '18:00' });
    expect(draft.hours.sun).toEqual(DEFAULT_WORK_HOURS.sun);
    expect(draft.greeting.text).toBe('Здравствуйте! Мы ответим вам в ближайшее время.');
    expect(draft.quickReplies[0]?.shortcut).toBe('/price');
    expect(toBusinessSettings(draft, loaded)).toMatchObject({
      plan: 'pro',
      profile: { category: 'Кафе', email: 'a@b.ru', workHours: { mon: { start: '09:00' } } },
      quickReplies: [{ id: 7, shortcut: 'price', text: '', attachments: [{ kind: 'photo' }], pinned: true }],
    });
  });

  it('contain no working hours while these are switched off', () => {
    const draft = readBusinessDraft({});
    expect(draft).toMatchObject({ hasHours: false, hours: DEFAULT_WORK_HOURS });
    expect(toBusinessSettings(draft, {}).profile).toMatchObject({ workHours: {} });
  });
});

it.each([
  ['price', 'Сто рублей', 0, true],
  ['price', ' ', 2, true],
  ['price', ' ', 0, false],
  [' / ', 'Сто рублей', 0, false],
])('a quick reply %j with the text %j and %i media is complete: %s', (shortcut, text, media, isWhole) => {
  const reply = { shortcut, text, attachments: Array.from({ length: media }, () => ({ kind: 'photo' })) };
  expect(isWholeReply(reply)).toBe(isWhole);
  expect(tidyReply(reply).shortcut).toMatch(/^\/(?!\/)/);
});
