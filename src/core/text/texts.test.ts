/*
 * Pins down the text helpers of this folder by feeding them fixed inputs and comparing exact
 * outputs. The tests share no state, so they can run alone or in another order. Inputs sit mostly
 * at the borders of a rule: the last day shown as a weekday, a text exactly as long as its limit,
 * a number one digit pattern away from a Russian one. Dates are built from local parts, so the
 * expected labels do not depend on the time zone of the machine.
 */
import { expect, test } from 'vitest';
import { calculateUploadProgress, formatBytes, formatUploadBytesProgress, normalizeBytes } from './bytes';
import { fileNameExtension, originalMediaFilename, safeDownloadName } from './file-names';
import { compareMessageIds, newestMessageId } from './ids';
import { firstTwoLetters, initialsFrom, nameInitials, paletteColorFor } from './initials';
import { formatPhoneNumber } from './phone';
import { pluralRu } from './plural';
import { notificationMessagePreview, previewText, truncateText } from './preview-text';
import { repairMisdecodedText } from './repair-encoding';
import { readDeviceName, readShownName } from './shown-name';
import { chatListTimeLabel, formatTimeDisplay, nextMidnight } from './times';

test('Russian plurals follow the last digits', () => {
  const chats = (count: number) => pluralRu(count, 'чат', 'чата', 'чатов');
  // 11 and 111 end in 1 but take the third form, while 21 takes the first, so the last two digits
  // matter.
  expect([1, 2, 5, 11, 12, 21, 104, 111, 0].map(chats).join(' ')).toBe(
    'чат чата чатов чатов чатов чат чата чатов чатов',
  );
});

test('ids of any length are ordered exactly', () => {
  // The two long ids differ by one above 2^53. As plain numbers they would be equal, and the sort
  // would leave them in their reversed input order.
  expect(['100', '99', '9007199254740993', '9007199254740992'].sort(compareMessageIds)).toEqual([
    '99',
    '100',
    '9007199254740992',
    '9007199254740993',
  ]);
  // The pending message is passed over although 100 is the largest id, and "pending-7" is no
  // number. Compared as text, "9" would beat "12".
  const messages = [{ id: '9' }, { id: '100', pending: true }, { id: '12' }, { id: 'pending-7' }];
  expect(newestMessageId(messages)).toBe('12');
});

test('sizes are whole numbers, formatted in Russian with a unit', () => {
  expect(['12.7', -5, '', {}, 3n, Number.NaN].map(normalizeBytes)).toEqual([12, 0, 0, 0, 3, 0]);
  expect([0, 500, 1536, 1_048_576, 1_572_864, 1024 ** 5].map((size) => formatBytes(size))).toEqual([
    '0 Б',
    '500 Б',
    '1,5 КБ',
    '1 МБ',
    '1,5 МБ',
    '1 ПБ',
  ]);
  // More bytes sent than the total are capped at it, and a total of 0 gives 0 percent and no
  // division by zero.
  expect(calculateUploadProgress(300, 200)).toEqual({ uploadedBytes: 200, totalBytes: 200, progress: 100 });
  expect(calculateUploadProgress(300, 0).progress).toBe(0);
  expect(formatUploadBytesProgress(512, 1024)).toBe('512 Б из 1 КБ');
});

test('a time in the list is shown as briefly as possible', () => {
  const now = new Date(2025, 2, 12, 0, 30);
  // Months count from 0, so 2 is March. At 00:30 on the 12th, 23:05 on the 11th is only 85 minutes
  // ago but already "вчера", because calendar days count. The 6th is six days back and still a
  // weekday; the 5th is seven days back and becomes a date, as does a day in the future.
  const at = (month: number, day: number, hour = 23) => chatListTimeLabel(new Date(2025, month, day, hour, 5), now);
  expect([at(2, 12, 0), at(2, 11), at(2, 10), at(2, 6), at(2, 5), at(2, 13)]).toEqual([
    '00:05',
    'вчера',
    'пн',
    'чт',
    '05.03',
    '13.03',
  ]);
  expect([null, '', 'soon', undefined].map((time) => chatListTimeLabel(time, now)).join('')).toBe('');
  // Hour 0 becomes 12 AM and hour 12 stays 12 PM. A label that is no clock time passes through.
  expect(['0:05', '12:30', '21:05', 'вчера'].map((label) => formatTimeDisplay(label, true))).toEqual([
    '12:05 AM',
    '12:30 PM',
    '9:05 PM',
    'вчера',
  ]);
});

test('a day ends at local midnight', () => {
  expect(nextMidnight(new Date(2026, 11, 31, 23, 59, 59, 500))).toBe(new Date(2027, 0, 1).getTime());
  // A moment exactly at midnight belongs to the day it begins, so the result is the next midnight
  // and not the same one.
  expect(nextMidnight(new Date(2026, 2, 5))).toBe(new Date(2026, 2, 6).getTime());
});

test('wrongly decoded text is repaired, and no other text changes', () => {
  // Each Cyrillic letter is two bytes in UTF-8, and windows-1251 turns each byte into a character
  // of its own.
  const misread = (text: string) => new TextDecoder('windows-1251').decode(new TextEncoder().encode(text));
  const written = 'Иван, привет! Как дела? «Хорошо»';
  expect(repairMisdecodedText(misread(written))).toBe(written);
  expect(repairMisdecodedText(misread(misread(written)))).toBe(written);
  // "Р" and "С" are what the first bytes of Cyrillic letters look like when misread, so correct
  // words with them must not be taken for damage. The emoji has no byte in windows-1251, so that
  // mixed text stays as it is.
  for (const text of ['Россия и Сибирь', 'Hello', 'Ð', `${misread('Да')} 🙂`, 'РС', '']) {
    expect(repairMisdecodedText(text)).toBe(text);
  }
});

test('initials and colours', () => {
  // A leading space counts as a character here, an emoji counts as one whole character, and words
  // after the second are ignored.
  expect(['Анна Котова', 'анна', ' анна', '', '🔥 Огонь', 'Пётр Ильич Ч.'].map(initialsFrom)).toEqual([
    'АК',
    'АН',
    ' А',
    '?',
    '🔥О',
    'ПИ',
  ]);
  expect([nameInitials('  '), nameInitials('анна'), firstTwoLetters(undefined), firstTwoLetters('я')]).toEqual([
    '?',
    'А',
    '·',
    'Я',
  ]);
  expect([paletteColorFor('12').fg, paletteColorFor(-8).fg, paletteColorFor({}).fg]).toEqual([
    '#00A500',
    '#00A500',
    '#0075FF',
  ]);
});

test('phone numbers are grouped when they are Russian', () => {
  for (const written of ['89001234567', '9001234567', '+7 (900) 123-45-67', '+89001234567']) {
    expect(formatPhoneNumber(written)).toBe('+7 900 123-45-67');
  }
  expect(['12345', '+4912345', ' '].map(formatPhoneNumber)).toEqual(['+12345', '+4912345', '']);
  // The first has eleven digits beginning with 8 and the others have ten, just like the Russian
  // spellings above. Length alone must not decide.
  for (const foreign of ['+84912345678', '+3725123456', '+47 912 34 567']) {
    expect(formatPhoneNumber(foreign)).toBe(foreign);
  }
});

test('previews lose their formatting, and no character is cut in two', () => {
  expect(previewText('**Важно**\n  __срочно__ `код` ~~нет~~ ||тайна|| **')).toBe('Важно срочно код нет …');
  // The closing mark comes some 2000 characters after the opening one. The hidden words must stay
  // hidden even in a text this long.
  expect(previewText(`Убийца — **||${'дворецкий '.repeat(200)}!||**, а \`||\` нет`)).toBe('Убийца — …, а || нет');
  expect(previewText('**слово** и дело', 6)).toBe('слово…');
  expect(previewText('**жир**но, `a__b__`, _курсив_ и **обрыв')).toBe('жирно, a__b__, курсив и обрыв');
  expect(previewText('[см. \\[2\\]](https://olha.example/a_(b)) и [**тут**](tel:112)')).toBe('см. [2] и тут');
  for (const text of ['file_name_v2.txt', 'a || b || c', 'a__b__', 'https://olha.example/*a*', '***']) {
    expect(previewText(text)).toBe(text);
  }
  // The emoji takes two UTF-16 units, so a limit of 3 falls inside it and the whole emoji goes.
  // The limit of truncateText below counts whole characters instead: two emoji fit into 2.
  expect(previewText('ab🙂', 3)).toBe('ab…');
  expect(truncateText('раз два три четыре', 12)).toBe('раз два три…');
  expect(truncateText('🙂🙂🙂', 2)).toBe('🙂🙂…');
  expect(truncateText('коротко', 7)).toBe('коротко');
});

test('a notification counts the attachments', () => {
  // The kind may stand in any of three fields, and an unknown one counts as a file.
  const photos = { attachments: [{ kind: 'photo' }, { media_type: 'photo' }, { type: 'video' }, { kind: 'exe' }] };
  expect(notificationMessagePreview(photos, 'Смотри')).toBe('Фото ×2, Видео, Файл: Смотри');
  expect(notificationMessagePreview({ kind: 'voice' })).toBe('Голосовое сообщение');
  expect(notificationMessagePreview({ kind: 'text', poll: {} })).toBe('Опрос');
  // Plain objects inherit an entry called "constructor", so an unguarded table lookup would find a
  // function here.
  expect(notificationMessagePreview({ kind: 'constructor' })).toBe('Новое сообщение');
});

test('files keep their names, and a missing extension comes from the type', () => {
  expect(originalMediaFilename('a/b/Отчёт', 'application/pdf')).toBe('Отчёт.pdf');
  expect(originalMediaFilename('scan.tmp', 'image/png')).toBe('scan.png');
  expect(originalMediaFilename('', 'audio/ogg;codecs=opus')).toBe('file.ogg');
  expect(originalMediaFilename('clip.MOV')).toBe('clip.MOV');
  expect([fileNameExtension('https://a.b/c.JPG?x=1'), fileNameExtension('x.bin')]).toEqual(['jpg', undefined]);
  expect([safeDownloadName('a/b:c?.txt'), safeDownloadName('  ')]).toEqual(['a_b_c_.txt', 'download']);
});

test('a name has no hidden characters, but whole emoji and joined letters', () => {
  // U+202E would make the first name appear as "счётexe.pdf". U+3164 is a letter by its class but
  // has no picture, so that name becomes empty.
  expect(['счёт\u202efdp.exe', 'Ан\u200bна', '\u3164', 'a\u0007b'].map(readShownName)).toEqual([
    'счётfdp.exe',
    'Анна',
    '',
    'ab',
  ]);
  const names = ['👩🏻‍💻 Вера ❤️', '1️⃣ 🏴󠁧󠁢󠁥󠁮󠁧󠁿', 'می\u200cخواهم', 'Две  строки\n'];
  expect(names.map(readShownName)).toEqual(names);
});

test('a device names itself in one short line', () => {
  expect(readDeviceName('Windows · Chrome/126.0.6478.114')).toBe('Windows · Chrome/126.0.6478.114');
  // The line breaks shrink to one space. The limit of 40 then falls inside "навсегда", so the cut
  // moves back to the end of the word before.
  expect(readDeviceName('\u202eПриз!\n\n\u2028Нажмите «Разрешить», и звёзды навсегда ваши')).toBe(
    'Приз! Нажмите «Разрешить», и звёзды…',
  );
  expect([undefined, ' \u200b\n'].map(readDeviceName)).toEqual(['', '']);
});
