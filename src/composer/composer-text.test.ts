/*
 * Checks the texts that the composer produces, in tables of input, button and result, and then the
 * notices that tell others of typing. The notices run on a fake clock that starts at 0 and write
 * to a fake socket, which records each event with its time. The expected lists therefore show both
 * what is sent and when.
 */
import { describe, expect, test, vi } from 'vitest';
import { awaitOwner } from '../core/connection/connection-owner';
import { getSocket } from '../core/connection/socket';
import { useAuthStore } from '../core/stores/auth-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { createTypingNotices } from './typing-notices';
import { toggleTag, withMarkup, writeLink } from './use-format-bar';

vi.mock('../core/connection/socket', () => ({ getSocket: vi.fn(), isSocketConnected: () => true }));

// Some rows hold edge cases. Two asterisks alone are wrapped like other text, which gives six. A
// single underscore replaces double ones instead of being added to them. A trailing space stays
// outside the markup.
test.each([
  ['текст', '**', '**текст**'],
  ['**текст**', '**', 'текст'],
  ['**', '**', '******'],
  ['__текст__', '_', '_текст_'],
  ['', '||', '||||'],
  ['слово ', '**', '**слово** '],
  ['if (a)\n  b();', '```', '```\nif (a)\n  b();\n```'],
  ['```\nif (a)\n  b();\n```', '```', 'if (a)\n  b();'],
])('changes the markup of %j', (text, token, expected) => {
  expect(toggleTag(text, token)).toBe(expected);
});

test.each([
  ['**[текст]**', '**', '[**текст**]'],
  ['**[текст]**', '_', '**[текст]**'],
  ['__[текст]__', '_', '__[текст]__'],
  ['**[]**', '**', '**[]**'],
])('of %j, the button for %j changes the markup of %j', (text, token, expected) => {
  // The brackets show the selection and are taken out before the call. The closing one moves by
  // one place, because the opening one before it is gone: in the first row they stand at 2 and 8,
  // so the selection runs from 2 to 7.
  const plain = text.replace(/[[\]]/g, '');
  const { from, to } = withMarkup(plain, { from: text.indexOf('['), to: text.indexOf(']') - 1 }, token);
  expect(`${plain.slice(0, from)}[${plain.slice(from, to)}]${plain.slice(to)}`).toBe(expected);
});

test('a link shows its label, or else its address', () => {
  expect(writeLink('см. [2]', 'https://olha.example')).toBe('[см. \\[2\\]](https://olha.example)');
  expect(writeLink('', 'tel:112')).toBe('[tel:112](tel:112)');
  expect(writeLink('план', 'https://olha.example/план 2')).toBe('[план](https://olha.example/план%202)');
});

describe('typing notices', () => {
  const watch = () => {
    vi.useFakeTimers();
    const sent: string[] = [];
    const socket = { connected: true, emit: (event: string) => sent.push(`${event} ${Date.now() % 100_000}`) };
    vi.mocked(getSocket).mockReturnValue(socket as never);
    vi.setSystemTime(0);
    useSettingsStore.setState({ settings: {} });
    useAuthStore.setState({ user: { id: '1' } as never });
    awaitOwner()('1');
    return { sent, socket, notices: createTypingNotices('7') };
  };

  test('repeat while the user writes, and end after a pause or after sending', async () => {
    const { sent, notices } = watch();
    // The last of 61 keys comes at 6000 with no step behind it. The stop at 9000 thus follows a
    // pause of 3000 ms, and the starts are 2500 ms apart although a key comes every 100 ms.
    for (let key = 0; key <= 60; key += 1) {
      notices.notifyTyping();
      if (key < 60) await vi.advanceTimersByTimeAsync(100);
    }
    await vi.advanceTimersByTimeAsync(5000);
    expect(sent).toEqual(['typing:start 0', 'typing:start 2500', 'typing:start 5000', 'typing:stop 9000']);

    notices.notifyTyping();
    notices.endTyping();
    notices.notifyTyping();
    await vi.advanceTimersByTimeAsync(0);
    expect(sent.slice(4)).toEqual(['typing:start 11000', 'typing:stop 11000', 'typing:start 11000']);
    vi.useRealTimers();
  });

  test('are repeated after a lost connection, and are never sent when the user has switched them off', async () => {
    const { sent, socket, notices } = watch();
    // The notice on the dead line must not count for the interval, or the second one at the same
    // moment would be held back.
    socket.connected = false;
    notices.notifyTyping();
    socket.connected = true;
    notices.notifyTyping();
    await vi.advanceTimersByTimeAsync(0);
    expect(sent).toEqual(['typing:start 0']);
    useSettingsStore.setState({ settings: { extendedSettings: { typingIndicators: false } } });
    notices.emitRecordingStatus('recording_voice');
    notices.endTyping();
    await vi.advanceTimersByTimeAsync(0);
    expect(sent).toHaveLength(1);
    vi.useRealTimers();
  });
});
