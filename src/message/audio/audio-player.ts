/** The page's only player for voice messages and music. */

import { create } from 'zustand';
import { mediaRecoveryCandidates, usableMediaSrc } from '../../core/cache/media-addresses';
import { invalidateCachedMediaUrl, refreshCachedMediaUrl } from '../../core/cache/media-cache';
import { isRecent } from '../../core/is-recent';
import type { Attachment, Message } from '../../core/records/message';
import { onSignOut } from '../../core/session';
import { findAgain, useChatStore } from '../../core/stores/chat-store';
import { onMessagesRemoved } from '../../core/stores/removal-news';
import { entryOf } from '../../core/text/values';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { mediaUrlIdentity } from '../media/media-urls';
import { claimPlayback, registerPauser } from './playback-registry';

export interface AudioTrack {
  id: string;
  /** The address that is played: a copy on this device, if there is one. */
  url: string;
  /** The original address. The recording is loaded from there when the copy fails. */
  sourceUrl?: string;
  title: string;
  subtitle?: string;
  kind: 'voice' | 'music';
  chatId?: string;
  messageId: string;
  /** In seconds. Used until the file's own length is known. */
  durationHint?: number;
}

interface AudioPlayerState {
  track: AudioTrack | null;
  playing: boolean;
  loading: boolean;
  /** In seconds, like the duration. The duration is 0 while it is unknown. */
  currentTime: number;
  duration: number;
  speedByTrack: Readonly<Record<string, number>>;

  /** Plays a track, from its start or from `ratio` (0 to 1) of its length. */
  play: (track: AudioTrack, ratio?: number) => void;
  toggle: () => void;
  seekRatio: (ratio: number) => void;
  /** Sets the speed of a track, or of the loaded track without an id. The speed is remembered until the page closes. */
  setSpeed: (rate: number, trackId?: string) => void;
  /** Unloads the track. Its bar disappears. */
  stop: () => void;
}

const PLAYER_KEY = 'global-audio';
/** A seek has arrived when the position is this close to the wanted one. */
const SEEK_PRECISION_S = 0.75;
const SEEK_TIME_LIMIT_MS = 2500;

const STOPPED = { track: null, playing: false, loading: false, currentTime: 0, duration: 0 };

let element: HTMLAudioElement | undefined;
/**
 * The wanted position in the loaded track. Kept until the player has arrived there, because a file that is still
 * loading ignores it.
 */
let pendingSeek: { ratio: number; since: number } | null = null;
/** Whether the loaded track's file was loaded again after a failure, and whether that failed too. */
let recovery: 'unneeded' | 'tried' | 'failed' = 'unneeded';

export const useAudioPlayerStore = create<AudioPlayerState>()((set, get) => ({
  ...STOPPED,
  speedByTrack: {},

  play: (track, ratio) => {
    if (get().track?.id !== track.id) load(track, ratio);
    else if (ratio !== undefined) get().seekRatio(ratio);
    start();
  },

  toggle: () => {
    if (!get().track) return;
    if (get().playing) pause();
    else start();
  },

  seekRatio: (ratio) => {
    if (!get().track || !Number.isFinite(ratio)) return;
    pendingSeek = { ratio: toShare(ratio), since: Date.now() };
    applySeek();
  },

  setSpeed: (rate, trackId = get().track?.id) => {
    if (!trackId) return;
    if (trackId === get().track?.id) audio().playbackRate = rate;
    set(({ speedByTrack }) => ({ speedByTrack: { ...speedByTrack, [trackId]: rate } }));
  },

  stop: () => {
    pendingSeek = null;
    recovery = 'unneeded';
    set(STOPPED);
    if (!element) return;
    element.pause();
    // Without this the player would keep the file and might continue to load it.
    element.removeAttribute('src');
    element.load();
  },
}));

const { getState: state, setState: set } = useAudioPlayerStore;

type Recorded = Pick<Message, 'id' | 'from' | 'author'>;

/** The player's id for a recording. */
export const audioTrackId = (message: Pick<Message, 'id'>, { kind, url = '' }: Attachment): string =>
  kind === 'voice' ? message.id : `music:${mediaUrlIdentity(url)}`;

/** Describes a recording for the player. `place` has the address to play and the chat that its bar leads to. */
export function buildAudioTrack(
  message: Recorded,
  file: Attachment,
  place: Pick<AudioTrack, 'url' | 'chatId' | 'durationHint'>,
): AudioTrack {
  const isVoice = file.kind === 'voice';
  const speaker = message.from === 'them' && message.author;
  const voiceTitle = speaker ? `Голосовое — ${speaker}` : 'Голосовое сообщение';
  return {
    ...place,
    id: audioTrackId(message, file),
    sourceUrl: file.url,
    title: isVoice ? voiceTitle : file.name || 'Аудио',
    kind: isVoice ? 'voice' : 'music',
    messageId: message.id,
  };
}

export const trackSpeed = ({ speedByTrack }: Pick<AudioPlayerState, 'speedByTrack'>, trackId?: string): number =>
  entryOf(speedByTrack, trackId) || 1;

onSignOut(() => state().stop());

/** A recording that was deleted for everybody must not be heard any longer. */
onMessagesRemoved(({ chatId, messageIds }) => {
  const { track, stop } = state();
  if (track?.chatId === chatId && (messageIds?.includes(track.messageId) ?? true)) stop();
});

/** A recording can be heard before the service has its message, which then gets another id. */
useChatStore.subscribe(() => {
  const { track, speedByTrack } = state();
  const message = track?.chatId && findAgain(track.chatId, track.messageId);
  if (!message || message.id === track.messageId) return;
  const id = track.kind === 'voice' ? message.id : track.id;
  const speeds = { ...speedByTrack, [id]: trackSpeed(state(), track.id) };
  set({ track: { ...track, id, messageId: message.id }, speedByTrack: speeds });
});

function load(track: AudioTrack, ratio = 0): void {
  const duration = toLength(track.durationHint);
  const share = toShare(ratio);
  pendingSeek = share > 0 ? { ratio: share, since: Date.now() } : null;
  recovery = 'unneeded';
  set({ track, duration, currentTime: share * duration, playing: false, loading: true });
  audio().src = usableMediaSrc(track.url);
}

/** Plays the loaded track. A file that has failed has to be loaded again first. */
function start(): void {
  set({ playing: true, loading: true });
  if (recovery === 'failed') return void recover();
  const player = audio();
  const { src } = player;
  claimPlayback(PLAYER_KEY);
  player.playbackRate = trackSpeed(state(), state().track?.id);
  player.play().catch(() => {
    // The browser may refuse to play before the user presses again. Failed and replaced files are handled elsewhere.
    if (player.src === src && !player.error) set({ playing: false, loading: false });
  });
}

/** Pauses the loaded track, or its start if the file is still being loaded again after a failure. */
function pause(): void {
  audio().pause();
  set({ playing: false, loading: false });
}

/** Loads the file again after a failure, and plays it unless it was paused meanwhile. */
async function recover(): Promise<void> {
  const { track } = state();
  if (!track) return;
  recovery = 'tried';
  set(({ playing }) => ({ loading: playing, duration: toLength(track.durationHint) }));
  const source = track.sourceUrl ?? track.url;
  await invalidateCachedMediaUrl(source);
  const copy = await refreshCachedMediaUrl(source);
  if (state().track?.url !== track.url) return;
  if (pendingSeek) pendingSeek.since = Date.now();
  audio().src = copy === source ? (mediaRecoveryCandidates(source).at(-1) ?? usableMediaSrc(source)) : copy;
  if (state().playing) start();
}

function fail({ id, chatId }: AudioTrack): void {
  recovery = 'failed';
  set({ playing: false });
  // Firefox would play on after the next seek.
  audio().pause();
  const body = 'Не удалось загрузить аудио. Нажмите ещё раз для повторной загрузки.';
  showInAppToast({ id: `audio-err-${id}`, chatId, title: 'Аудио', body, tone: 'error' });
}

/** The length of the loaded track: from the file, or else from the message. */
const knownLength = (): number => toLength(audio().duration) || state().duration;

function applySeek(): void {
  const duration = knownLength();
  if (!pendingSeek || duration === 0) return;
  const currentTime = pendingSeek.ratio * duration;
  if (audio().readyState >= audio().HAVE_METADATA) audio().currentTime = currentTime;
  set({ currentTime, duration });
}

function hasArrived(): boolean {
  const target = (pendingSeek?.ratio ?? 0) * knownLength();
  return Math.abs(audio().currentTime - target) <= SEEK_PRECISION_S;
}

const showPosition = () => set({ currentTime: audio().currentTime, duration: knownLength() });

const toShare = (ratio: number): number => (ratio > 0 ? Math.min(1, ratio) : 0);

const toLength = (seconds = 0): number => (Number.isFinite(seconds) && seconds > 0 ? seconds : 0);

function audio(): HTMLAudioElement {
  if (element) return element;
  element = new Audio();
  element.preload = 'metadata';
  for (const [event, handle] of Object.entries(HANDLERS)) {
    element.addEventListener(event, () => {
      // A file that has failed still tells of its old position, and in some browsers of a pause that nobody wanted.
      if (event === 'error' || !audio().error) handle();
    });
  }
  registerPauser(PLAYER_KEY, pause);
  return element;
}

const handleWaiting = () => set({ loading: true });

const handleReady = () => {
  if (audio().readyState >= audio().HAVE_CURRENT_DATA) set({ loading: false });
};

/** The events of the audio element. */
const HANDLERS: Readonly<Record<string, () => void>> = {
  waiting: handleWaiting,
  seeking: handleWaiting,
  canplay: handleReady,
  play: () => set({ playing: true }),
  playing: () => set({ playing: true, loading: false }),
  pause: () => set({ playing: false, loading: false }),

  loadedmetadata: () => {
    if (pendingSeek) applySeek();
    else showPosition();
  },

  timeupdate: () => {
    if (pendingSeek && knownLength() > 0 && !hasArrived() && isRecent(pendingSeek.since, SEEK_TIME_LIMIT_MS)) {
      applySeek();
      return;
    }
    pendingSeek = null;
    showPosition();
    handleReady();
  },

  seeked: () => {
    if (hasArrived()) pendingSeek = null;
    if (!pendingSeek) showPosition();
    handleReady();
  },

  error: () => {
    const { track, currentTime, duration } = state();
    if (!track) return;
    // Some recordings have no index. Seeking breaks them, also after loading them again, so they play from their start.
    const isFixed = recovery === 'tried' && audio().seeking;
    if (isFixed) pendingSeek = null;
    // The file will be loaded again and then continue at this position.
    else if (currentTime > 0 && duration > 0) pendingSeek ??= { ratio: currentTime / duration, since: Date.now() };
    set({ loading: false, currentTime: 0, duration: 0 });
    if (recovery === 'unneeded' || isFixed) void recover();
    else fail(track);
  },

  ended: () => {
    if (state().track?.kind === 'voice') {
      state().stop();
      return;
    }
    audio().currentTime = 0;
    set({ playing: false, loading: false, currentTime: 0 });
  },
};
