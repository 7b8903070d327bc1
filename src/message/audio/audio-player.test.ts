/*
 * Tests the shared audio player against a fake audio element, so that a test decides when a file
 * loads, fails or ends. A test acts on the store through `state()`, plays the browser's part
 * through `audio()`, and then compares the two. The media cache is mocked, so loading a file again
 * gives a `blob:` address without a network. Modules are imported afresh before each test, because
 * the player and the registry keep state at module level.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { refreshCachedMediaUrl } from '../../core/cache/media-cache';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import type { AudioTrack } from './audio-player';

// Resetting the modules does not reset these mocks. So the tests that expect an exact number of
// refreshes clear the count first.
vi.mock('../../core/cache/media-cache', () => ({
  invalidateCachedMediaUrl: vi.fn(async () => {}),
  refreshCachedMediaUrl: vi.fn(async (url: string) => `blob:${url}`),
}));

/** A player whose file loads when the test says so. */
class FakeAudio extends EventTarget {
  /**
   * The player creates its element itself through the global `Audio`. This is how a test gets hold
   * of it.
   */
  static last: FakeAudio;
  readonly HAVE_METADATA = 1;
  readonly HAVE_CURRENT_DATA = 2;
  src = '';
  paused = true;
  readyState = 0;
  /**
   * A real element also has no number here until its metadata has loaded.
   */
  duration = Number.NaN;
  currentTime = 0;
  playbackRate = 1;
  seeking = false;
  error: { code: number } | null = null;

  constructor() {
    super();
    FakeAudio.last = this;
  }

  play = vi.fn(async () => {
    // The state must change before the event is sent, because listeners run during the dispatch
    // and may read it.
    this.paused = false;
    this.tell('play');
  });
  pause = vi.fn(() => {
    this.paused = true;
    this.tell('pause');
  });
  load = vi.fn();
  removeAttribute = vi.fn(() => (this.src = ''));

  tell = (event: string) => this.dispatchEvent(new Event(event));
  arrive(duration: number) {
    // As in a browser, the length and ready state are in place before the first event announces
    // them.
    Object.assign(this, { duration, readyState: 4, error: null });
    for (const event of ['loadedmetadata', 'canplay', 'playing']) this.tell(event);
  }
  /** Chromium then also pauses; Firefox does not. */
  fail({ pauses = true } = {}) {
    Object.assign(this, { error: { code: 2 }, paused: this.paused || pauses });
    this.tell('error');
    if (pauses) this.tell('pause');
  }
}

let player: typeof import('./audio-player');
let registry: typeof import('./playback-registry');
const state = () => player.useAudioPlayerStore.getState();
const audio = () => FakeAudio.last;

const voice: AudioTrack = { id: '7', messageId: '7', chatId: '1', url: 'a.ogg', title: 'Анна', kind: 'voice' };
/**
 * The hint stands in for the length while the file gives none, so a ratio of 0.5 means 50 seconds.
 */
const song: AudioTrack = { ...voice, id: 'music:b.mp3', url: 'b.mp3', kind: 'music', durationHint: 100 };

beforeEach(async () => {
  vi.stubGlobal('Audio', FakeAudio);
  vi.stubGlobal('location', new URL('https://web.test/m'));
  // The reset must come before both imports. They then share one new set of modules, and a claim
  // in the registry reaches this player.
  vi.resetModules();
  player = await import('./audio-player');
  registry = await import('./playback-registry');
});

test('playback starts at a position that was chosen before the file had loaded', () => {
  state().play(song, 0.5);
  // The ratio is what is kept, not the seconds: 0.5 of the hinted 100 is 50, and becomes 60 when
  // the file turns out to last 120.
  expect(state()).toMatchObject({ currentTime: 50, duration: 100, loading: true });
  expect(audio().currentTime).toBe(0);
  audio().arrive(120);
  expect(audio().currentTime).toBe(60);
  expect(state()).toMatchObject({ currentTime: 60, duration: 120, playing: true, loading: false });
  state().play(song, 0.25);
  expect(audio().currentTime).toBe(30);
});

test('a recording without its own length can be sought by the length from its message', () => {
  state().play(song);
  // An endless length cannot turn a ratio into seconds, so the hint is used: 0.4 × 100 = 40.
  audio().arrive(Number.POSITIVE_INFINITY);
  state().seekRatio(0.4);
  expect(audio().currentTime).toBe(40);
  expect(state()).toMatchObject({ currentTime: 40, duration: 100 });
});

test('a voice message leaves the player at its end, and a song stays', () => {
  state().play(song);
  audio().arrive(100);
  audio().currentTime = 100;
  audio().tell('ended');
  expect(state()).toMatchObject({ track: song, playing: false, currentTime: 0 });
  state().play(voice);
  audio().tell('ended');
  expect(state().track).toBeNull();
  expect(audio().src).toBe('');
});

test('a recording plays on under the id that its message gets when it is sent', async () => {
  // Imported after the reset, so that this is the same store that the player listens to.
  const { useChatStore } = await import('../../core/stores/chat-store');
  const unsent = { id: 'pending-1', clientId: 'pending-1' } as Message;
  useChatStore.setState({ chats: [{ id: '1', messages: [unsent] } as Chat] });
  state().play({ ...voice, id: unsent.id, messageId: unsent.id });
  state().setSpeed(2);
  useChatStore.getState().replaceMessage('1', unsent.id, { ...unsent, id: '8' });
  expect(state()).toMatchObject({ playing: true, track: { id: '8', messageId: '8' } });
  expect(player.trackSpeed(state(), '8')).toBe(2);
  // Removing the message under its new id shows that the player follows that id, and not only
  // displays it.
  useChatStore.getState().removeMessage('1', '8');
  expect(state().track).toBeNull();
});

test('every track keeps its own speed', () => {
  state().play(voice);
  state().setSpeed(2);
  state().play(song);
  expect(audio().playbackRate).toBe(1);
  state().play(voice);
  expect(audio().playbackRate).toBe(2);
});

test('a failed file is loaded once more and continues at the same position; after that the user has to retry', async () => {
  vi.mocked(refreshCachedMediaUrl).mockClear();
  state().play(song);
  audio().arrive(100);
  audio().currentTime = 30;
  // Lets the player learn of second 30 before the failure.
  audio().tell('timeupdate');
  audio().fail();
  await vi.waitFor(() => expect(audio().src).toBe('blob:b.mp3'));
  audio().arrive(100);
  expect(audio().currentTime).toBe(30);

  // Without a pause from the browser, the player has to pause the element itself. The refresh
  // count stays at 1, so this second failure starts no further attempt.
  audio().fail({ pauses: false });
  expect(audio().paused).toBe(true);
  expect(state()).toMatchObject({ track: song, playing: false, loading: false, currentTime: 0 });
  expect(refreshCachedMediaUrl).toHaveBeenCalledTimes(1);
  state().toggle();
  expect(state().loading).toBe(true);
  await vi.waitFor(() => expect(refreshCachedMediaUrl).toHaveBeenCalledTimes(2));
});

test.each([
  ['a pause', () => state().toggle()],
  ['the start of a film', () => registry.claimPlayback('film')],
])('a song that is loaded again after a failure stays silent after %s, until the next press', async (_reason, stop) => {
  let arrive: (url: string) => void = () => undefined;
  // The promise runs its callback at once, so `arrive` is the real resolver before playback
  // starts. The test can then stop the song while the copy is still on its way.
  vi.mocked(refreshCachedMediaUrl).mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)));
  state().play(song, 0.5);
  audio().fail();
  stop();
  arrive('blob:song');
  await vi.waitFor(() => expect(audio().src).toBe('blob:song'));
  // The one call is from the first start. The arrival of the copy must not add another.
  expect(audio().play).toHaveBeenCalledTimes(1);
  expect(state()).toMatchObject({ track: song, playing: false, loading: false });
  state().toggle();
  audio().arrive(100);
  expect(audio()).toMatchObject({ paused: false, currentTime: 50 });
});

test('a recording that breaks when it is sought plays from its start', async () => {
  vi.mocked(refreshCachedMediaUrl).mockClear();
  state().play(song);
  audio().arrive(Number.POSITIVE_INFINITY);
  state().seekRatio(0.4);
  // The first break is retried at second 40. The second gives that position up, and the recording
  // starts from 0.
  for (const failures of [1, 2]) {
    expect(audio().currentTime).toBe(40);
    audio().seeking = true;
    audio().tell('error');
    await vi.waitFor(() => expect(refreshCachedMediaUrl).toHaveBeenCalledTimes(failures));
    await vi.waitFor(() => expect(state().playing).toBe(true));
    // A newly loaded file stands at 0, so the 40 expected in the second round can only have been
    // set by the player.
    Object.assign(audio(), { seeking: false, currentTime: 0 });
    audio().arrive(Number.POSITIVE_INFINITY);
  }
  expect(audio().currentTime).toBe(0);
  expect(state()).toMatchObject({ playing: true, loading: false, currentTime: 0 });
});

test('a copy that arrives late does not disturb the next track', async () => {
  let arrive: (url: string) => void = () => undefined;
  vi.mocked(refreshCachedMediaUrl).mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)));
  state().play(song);
  audio().tell('error');
  await vi.waitFor(() => expect(refreshCachedMediaUrl).toHaveBeenCalled());
  state().play(voice);
  arrive('blob:late');
  // Gives the code that waits for the late copy a turn before the check.
  await Promise.resolve();
  expect(audio().src).toMatch(/a\.ogg$/);
});

test('the player pauses when another one starts, and stops when the user signs out', async () => {
  const pause = vi.fn();
  registry.registerPauser('round:1', pause);
  // Both directions are tested: the voice message pauses the other player, and a claim by that
  // player pauses the voice message.
  state().play(voice);
  expect(pause).toHaveBeenCalled();
  registry.claimPlayback('round:1');
  expect(state().playing).toBe(false);
  const session = await import('../../core/session');
  await session.runSignOutHandlers('account-switch');
  expect(state().track).toBeNull();
});

test('a recording that was deleted for everybody is not heard any longer', async () => {
  const { useChatStore } = await import('../../core/stores/chat-store');
  state().play(voice);
  // Neither removing another message nor unloading the chat's messages deletes this recording, so
  // the track must stay the very same object.
  useChatStore.getState().removeMessage('1', '6');
  useChatStore.getState().unloadMessages('1');
  expect(state().track).toBe(voice);
  useChatStore.getState().removeMessage('1', '7');
  expect(state().track).toBeNull();
  expect(audio().pause).toHaveBeenCalled();
});
