/*
 * Checks how stored business settings become a form draft and go back, how a draft is rebased over
 * settings changed elsewhere, and when a quick reply counts as complete. The first group covers
 * one load and save. The second builds one common starting draft, then plays a local and a remote
 * change against it, for fields and for the list of replies. The last table tests single replies
 * without any settings.
 */
import { describe, expect, it } from 'vitest';
import {
  type BusinessDraft,
  DEFAULT_WORK_HOURS,
  isWholeReply,
  readBusinessDraft,
  rebaseDraft,
  tidyReply,
  toBusinessSettings,
} from './business-draft';

describe('the business settings', () => {
  // Unknown fields come back by two ways: `plan` and `email` through the spread of the latest
  // settings, `pinned` and `id` through the `stored` record of the reply.
  it('are saved as they were loaded, including fields that the page does not show', () => {
    const loaded = {
      plan: 'pro',
      profile: { category: 'Кафе', email: 'a@b.ru', workHours: { mon: { open: 1 } } },
      greeting: { enabled: true, text: '' },
      quickReplies: [{ id: 7, shortcut: '/price', text: '', attachments: [{ kind: 'photo' }], pinned: true }],
    };
    const draft = readBusinessDraft(loaded);
    // A stored day without times gets those of a workday, and `open: 1` becomes a real boolean.
    expect(draft.hours.mon).toEqual({ open: true, start: '09:00', end: '18:00' });
    expect(draft.hours.sun).toEqual(DEFAULT_WORK_HOURS.sun);
    // An empty greeting is replaced by the usual text, while the empty text of a quick reply stays
    // empty.
    expect(draft.greeting.text).toBe('Здравствуйте! Мы ответим вам в ближайшее время.');
    expect(draft.quickReplies[0]?.shortcut).toBe('/price');
    expect(toBusinessSettings(draft, loaded)).toMatchObject({
      plan: 'pro',
      profile: { category: 'Кафе', email: 'a@b.ru', workHours: { mon: { start: '09:00' } } },
      quickReplies: [{ id: 7, shortcut: 'price', text: '', attachments: [{ kind: 'photo' }], pinned: true }],
    });
  });

  // Hours count as switched on when `workHours` has at least one key. The form still gets the
  // default week to show, but an empty object is what gets saved.
  it('contain no working hours while these are switched off', () => {
    const draft = readBusinessDraft({});
    expect(draft).toMatchObject({ hasHours: false, hours: DEFAULT_WORK_HOURS });
    expect(toBusinessSettings(draft, {}).profile).toMatchObject({ workHours: {} });
  });
});

describe('a change of settings that another device has changed too', () => {
  const reply = (shortcut: string, text = shortcut) => ({ shortcut, text, attachments: [] });
  // One stored day is enough to make `hasHours` true in the common draft.
  const settingsWith = (...replies: ReturnType<typeof reply>[]) => ({
    profile: { category: 'Кафе', address: 'Садовая, 5', workHours: { mon: { open: true } } },
    // The service numbers the replies anew at each save.
    quickReplies: replies.map((one, index) => ({ ...one, id: index + 1 })),
  });
  const before = readBusinessDraft(settingsWith(reply('a'), reply('b')));
  const [a, b] = before.quickReplies as [BusinessDraft['quickReplies'][0], BusinessDraft['quickReplies'][0]];
  // Has no `stored` record, so it stands for a reply just typed into the form. The slash is needed
  // because replies are compared with it.
  const draftOf = (shortcut: string, text = shortcut) => ({ ...reply(`/${shortcut}`, text) });

  it('keeps the fields of both, down to the single day', () => {
    const now = {
      ...before,
      profile: { ...before.profile, category: 'Бар' },
      hours: { ...before.hours, mon: DEFAULT_WORK_HOURS.sun },
    };
    const latest = {
      ...before,
      profile: { ...before.profile, category: 'Клуб', address: 'Лесная, 1' },
      hours: { ...before.hours, tue: DEFAULT_WORK_HOURS.sun },
    };
    // Each leaf is decided alone: the category differs from the start, so "Бар" beats "Клуб",
    // while the untouched address takes the remote "Лесная, 1". Monday comes from the form,
    // Tuesday from the other device.
    expect(rebaseDraft(before, now, latest)).toMatchObject({
      profile: { category: 'Бар', address: 'Лесная, 1' },
      hours: { mon: DEFAULT_WORK_HOURS.sun, tue: DEFAULT_WORK_HOURS.sun, wed: DEFAULT_WORK_HOURS.wed },
    });
    const withoutHours = { ...before, hasHours: false, hours: DEFAULT_WORK_HOURS };
    // The other device has switched the hours off, but Monday was edited here, so the whole local
    // week survives instead of a mix with defaults.
    expect(rebaseDraft(before, now, withoutHours)).toMatchObject({ hasHours: true, hours: now.hours });
    // Without a local edit of the hours, switching them off elsewhere stands.
    expect(rebaseDraft(before, { ...now, hours: before.hours }, withoutHours).hasHours).toBe(false);
  });

  // Columns: the replies in the form, those on the service now, and the expected text plus id. In
  // the first case "a" moves from id 1 to 2 because "d" was put before it, and "c" has no id yet.
  it.each([
    ['added on both sides', [a, b, draftOf('c')], [reply('d'), reply('a'), reply('b')], ['a2', 'b3', 'c', 'd1']],
    ['deleted on both sides', [a], [reply('b')], []],
    [
      'changed here, in its place',
      [{ ...a, text: 'новое' }, b],
      [reply('x'), reply('a'), reply('b')],
      ['новое2', 'b3', 'x1'],
    ],
    [
      'changed on both sides',
      [{ ...a, text: 'одно' }, b],
      [reply('a', 'другое'), reply('b')],
      ['одно', 'b2', 'другое1'],
    ],
    ['deleted here and changed there', [b], [reply('a', 'другое'), reply('b')], ['b2', 'другое1']],
    [
      'already saved, but the answer was lost',
      [{ ...a, text: 'новое' }, b, draftOf('c')],
      [reply('a', 'новое'), reply('b'), reply('c')],
      ['новое1', 'b2', 'c3'],
    ],
  ])('%s: quick replies', (_case, quickReplies, latest, saved) => {
    // The same settings serve as the latest draft for the rebase and as the base for saving, as
    // the ids must come from one numbering.
    const settings = settingsWith(...latest);
    const { quickReplies: sent } = toBusinessSettings(
      rebaseDraft(before, { ...before, quickReplies }, readBusinessDraft(settings)),
      settings,
    ) as { quickReplies: { text: string; id?: number }[] };
    // A missing id adds nothing, so "одно" beside "другое1" means that the local version goes out
    // as a new reply and the remote one stays.
    expect(sent.map(({ text, id }) => text + (id ?? ''))).toEqual(saved);
  });
});

// Media make up for a blank text, but nothing makes up for a shortcut that is empty once spaces
// and the slash are removed.
it.each([
  ['price', 'Сто рублей', 0, true],
  ['price', ' ', 2, true],
  ['price', ' ', 0, false],
  [' / ', 'Сто рублей', 0, false],
])('a quick reply %j with the text %j and %i media is complete: %s', (shortcut, text, media, isWhole) => {
  const reply = { shortcut, text, attachments: Array.from({ length: media }, () => ({ kind: 'photo' })) };
  expect(isWholeReply(reply)).toBe(isWhole);
  // Holds for incomplete replies too: " / " is tidied to a single slash.
  expect(tidyReply(reply).shortcut).toMatch(/^\/(?!\/)/);
});
