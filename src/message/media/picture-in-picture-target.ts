/** Chooses the video for Android's small picture-in-picture window. */

import { onAppEvent } from '../../core/events';
import { configureNativePictureInPicture } from '../../platform/phone/picture-in-picture';

/** Priorities by video. */
const candidates = new Map<HTMLVideoElement, number>();
let target: HTMLVideoElement | null = null;
let isPictureActive = false;
let isListening = false;
let lastSent = '';

const VIDEO_EVENTS = ['play', 'pause', 'ended', 'loadedmetadata', 'resize'];

/** Offers a video until the returned function is called. Among several playing videos, the highest priority wins. */
export function offerVideo(element: HTMLVideoElement, priority: number): () => void {
  listenToWindow();
  candidates.set(element, priority);
  for (const event of VIDEO_EVENTS) element.addEventListener(event, update);
  update();
  return () => {
    candidates.delete(element);
    for (const event of VIDEO_EVENTS) element.removeEventListener(event, update);
    update();
  };
}

function listenToWindow(): void {
  if (isListening) return;
  isListening = true;
  onAppEvent('chat-native-pip', (detail) => {
    isPictureActive = Boolean(detail?.active);
    update();
  });
}

function update(): void {
  target = chooseTarget();
  markTarget();
  const hasSize = Boolean(target?.videoWidth && target.videoHeight);
  const [width, height] = target && hasSize ? [target.videoWidth, target.videoHeight] : [16, 9];
  const key = `${target !== null}:${width}:${height}`;
  if (key === lastSent) return;
  lastSent = key;
  configureNativePictureInPicture(target !== null, width, height).catch(() => {
    lastSent = ''; // The next change sends the state again.
  });
}

function chooseTarget(): HTMLVideoElement | null {
  const playing = [...candidates].filter(([video]) => video.isConnected && !video.paused && !video.ended);
  const [first] = playing.sort(([, a], [, b]) => b - a);
  if (first) return first[0];
  // A video that the user has paused in the small window stays there.
  return isPictureActive && target?.isConnected && candidates.has(target) ? target : null;
}

/** Marks the chosen video. While the small window is open, styles hide everything else. */
function markTarget(): void {
  for (const name of ['native-pip-target', 'native-pip-path']) {
    for (const element of document.querySelectorAll(`.${name}`)) element.classList.remove(name);
  }
  document.body.classList.toggle('native-pip-active', isPictureActive);
  if (!isPictureActive || !target) return;
  target.classList.add('native-pip-target');
  for (let parent = target.parentElement; parent && parent !== document.body; parent = parent.parentElement) {
    parent.classList.add('native-pip-path');
  }
}
