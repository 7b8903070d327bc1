/** Reads the dimensions of a picture or video, so that its place in the chat has the right size from the start. */

import { pause } from '../platform/browser/pause';

interface MediaMeasures {
  width?: number;
  height?: number;
  /** The length of a video in seconds. */
  durationSec?: number;
}

/** A damaged file must not delay the message. */
const TIME_LIMIT_MS = 1500;

const measured = new Map<string, Promise<MediaMeasures>>();

/** Reads the dimensions of a local file. Call this early, because the result is remembered. */
export function measureMedia(localUrl: string | undefined, kind: string): Promise<MediaMeasures> {
  if (!localUrl || !['photo', 'video', 'round'].includes(kind)) return Promise.resolve({});
  const known = measured.get(localUrl);
  if (known) return known;
  const limit = pause(TIME_LIMIT_MS).then(() => ({}));
  const reading = Promise.race([kind === 'photo' ? measurePicture(localUrl) : measureFilm(localUrl), limit]);
  measured.set(localUrl, reading);
  return reading;
}

function measurePicture(url: string): Promise<MediaMeasures> {
  return new Promise((resolve) => {
    const picture = new Image();
    picture.onload = () => resolve(withSize(picture.naturalWidth, picture.naturalHeight));
    picture.onerror = () => resolve({});
    picture.src = url;
  });
}

function measureFilm(url: string): Promise<MediaMeasures> {
  return new Promise((resolve) => {
    const film = document.createElement('video');
    const end = (measures: MediaMeasures) => {
      resolve(measures);
      film.removeAttribute('src');
      film.load();
    };
    film.preload = 'metadata';
    film.onloadedmetadata = () => {
      const { videoWidth, videoHeight, duration } = film;
      // A new recording does not contain its own length.
      const durationSec = Number.isFinite(duration) && duration > 0 ? duration : undefined;
      end({ ...withSize(videoWidth, videoHeight), durationSec });
    };
    film.onerror = () => resolve({});
    film.src = url;
  });
}

const withSize = (width: number, height: number): MediaMeasures => (width > 0 && height > 0 ? { width, height } : {});
