/** Reads QR codes and barcodes from pictures. The reader has a megabyte, so it loads on first use. */

import type { ReaderOptions } from 'zxing-wasm/reader';
import readerUrl from 'zxing-wasm/reader/zxing_reader.wasm?url';

export type BarcodeFormats = NonNullable<ReaderOptions['formats']>;

const LIVE_SIZE = 1280;
const FILE_SIZE = 1800;
/** Each frame is also read enlarged by this factor, because people hold small codes in the middle. */
const ZOOM = 1.7;
const FILE_FORMATS: BarcodeFormats = [
  'QRCode',
  'DataMatrix',
  'Aztec',
  'PDF417',
  'Code128',
  'Code39',
  'Codabar',
  'EAN13',
  'EAN8',
  'UPCA',
  'UPCE',
  'ITF',
];

type Read = (picture: ImageData) => Promise<string | null>;

export interface LiveScan {
  video: HTMLVideoElement;
  formats: BarcodeFormats;
  /** The shortest time between two reads of the video. */
  pauseMs: number;
  /** Called once, with the first code found. */
  onDetected: (text: string) => void;
  signal: AbortSignal;
}

/** Looks for a code in a running video. Resolves when the search has started. */
export async function startLiveBarcodeScan({ video, formats, pauseMs, onDetected, signal }: LiveScan): Promise<void> {
  const read = await loadReader(formats);
  if (signal.aborted) return;
  const canvas = document.createElement('canvas');
  let isReading = false;
  let lastLook = -Infinity;

  const look = async () => {
    isReading = true;
    const text = (await read(drawFrame(canvas, video))) ?? (await read(drawFrame(canvas, video, ZOOM)));
    isReading = false;
    if (!text || signal.aborted) return;
    cancelAnimationFrame(frame);
    onDetected(text);
  };
  const handleFrame = (now: number) => {
    frame = requestAnimationFrame(handleFrame);
    if (isReading || now - lastLook < pauseMs || !video.videoWidth) return;
    lastLook = now;
    void look();
  };
  let frame = requestAnimationFrame(handleFrame);
  signal.addEventListener('abort', () => cancelAnimationFrame(frame));
}

/** Reads the text of the code in a picture. Fails if there is none. */
export async function decodeBarcodeImage(file: Blob): Promise<string> {
  const read = await loadReader(FILE_FORMATS);
  const text = await read(await imageToImageData(file));
  if (!text) throw new Error('No code found');
  return text;
}

async function loadReader(formats: BarcodeFormats): Promise<Read> {
  const { prepareZXingModule, readBarcodes } = await import('zxing-wasm/reader');
  await prepareZXingModule({ overrides: { locateFile: () => readerUrl }, fireImmediately: true });
  // Also tries the picture rotated, reduced and inverted.
  const options: ReaderOptions = { formats, tryHarder: true, textMode: 'Plain', maxNumberOfSymbols: 1 };
  return async (picture) => {
    try {
      return (await readBarcodes(picture, options)).find(({ text }) => text)?.text ?? null;
    } catch {
      return null; // The picture cannot be read. The next frame may be better.
    }
  };
}

/** Draws the current frame of the video, or its enlarged middle. */
function drawFrame(canvas: HTMLCanvasElement, video: HTMLVideoElement, zoom = 1): ImageData {
  const { videoWidth, videoHeight } = video;
  const scale = Math.min(1, LIVE_SIZE / Math.max(videoWidth, videoHeight));
  const width = Math.max(2, Math.round(videoWidth * scale));
  const height = Math.max(2, Math.round(videoHeight * scale));
  const [cutWidth, cutHeight] = [videoWidth / zoom, videoHeight / zoom];
  const cut = [(videoWidth - cutWidth) / 2, (videoHeight - cutHeight) / 2, cutWidth, cutHeight] as const;
  const context = contextOf(canvas, width, height);
  context.drawImage(video, ...cut, 0, 0, width, height);
  return context.getImageData(0, 0, width, height);
}

async function imageToImageData(file: Blob): Promise<ImageData> {
  const picture = await createImageBitmap(file);
  const scale = Math.min(1, FILE_SIZE / Math.max(picture.width, picture.height));
  const width = Math.max(1, Math.round(picture.width * scale));
  const height = Math.max(1, Math.round(picture.height * scale));
  const context = contextOf(document.createElement('canvas'), width, height);
  context.drawImage(picture, 0, 0, width, height);
  picture.close();
  return context.getImageData(0, 0, width, height);
}

function contextOf(canvas: HTMLCanvasElement, width: number, height: number): CanvasRenderingContext2D {
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('No canvas');
  return context;
}
