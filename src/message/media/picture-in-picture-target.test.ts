/*
 * Checks which video is offered for the small window and what is sent to the phone. The tests
 * change the state of simple video objects and fire their events; the module then chooses its
 * target again, and the recorded calls show the result.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { configureNativePictureInPicture as configure } from '../../platform/phone/picture-in-picture';

// The result must be a promise, since the module calls `catch` on it.
vi.mock('../../platform/phone/picture-in-picture', () => ({ configureNativePictureInPicture: vi.fn(async () => {}) }));

const classList = () => ({ add: vi.fn(), remove: vi.fn(), toggle: vi.fn() });

class Video extends EventTarget {
  paused = true;
  ended = false;
  isConnected = true;
  parentElement = null;
  classList = classList();

  constructor(
    readonly videoWidth: number,
    readonly videoHeight: number,
  ) {
    super();
  }

  set(state: 'play' | 'pause') {
    this.paused = state === 'pause';
    this.dispatchEvent(new Event(state));
  }
}

let offer: (video: Video, priority: number) => () => void;

beforeEach(async () => {
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', { querySelectorAll: () => [], body: { classList: classList() } });
  // The module keeps its candidates and the last sent state in variables, so each test imports it
  // afresh.
  vi.resetModules();
  vi.mocked(configure).mockClear();
  const { offerVideo } = await import('./picture-in-picture-target');
  offer = (video, priority) => offerVideo(video as unknown as HTMLVideoElement, priority);
});

const sent = () => vi.mocked(configure).mock.calls;
const openWindow = (active: boolean) =>
  window.dispatchEvent(new CustomEvent('chat-native-pip', { detail: { active } }));

test('a playing call is preferred to a video, and the same state is not sent twice', () => {
  const film = new Video(1920, 1080);
  const call = new Video(640, 480);
  offer(film, 1);
  const endCall = offer(call, 2);
  film.set('play');
  call.set('play');
  // The call is still the target with the same size, so this event sends nothing.
  film.dispatchEvent(new Event('resize'));
  endCall();
  film.set('pause');
  expect(sent()).toEqual([
    [false, 16, 9],
    [true, 1920, 1080],
    [true, 640, 480],
    [true, 1920, 1080],
    [false, 16, 9],
  ]);
});

test('a video that is paused in the small window stays there', () => {
  const film = new Video(1920, 1080);
  const close = offer(film, 1);
  film.set('play');
  openWindow(true);
  // Nothing plays now, but the open window keeps its target while the video is still offered.
  film.set('pause');
  expect(sent().at(-1)).toEqual([true, 1920, 1080]);
  expect(film.classList.add).toHaveBeenCalledWith('native-pip-target');
  close();
  expect(sent().at(-1)).toEqual([false, 16, 9]);
});

test('a state that the phone did not accept is sent again', async () => {
  vi.mocked(configure).mockRejectedValueOnce(new Error('busy'));
  const film = new Video(1920, 1080);
  offer(film, 1);
  // The rejection is handled in a microtask that clears the remembered state. Without this wait,
  // the next event would find the same state and send nothing.
  await Promise.resolve();
  await Promise.resolve();
  film.dispatchEvent(new Event('loadedmetadata'));
  expect(sent()).toEqual([
    [false, 16, 9],
    [false, 16, 9],
  ]);
});
