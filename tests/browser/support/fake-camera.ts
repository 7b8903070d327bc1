import { writeFileSync } from 'node:fs';
import { type Browser, chromium, type Locator } from '@playwright/test';
import { findBrowser } from '../../../scripts/lib/find-browser.ts';

const WIDTH = 640;
const HEIGHT = 480;

/** Starts a browser whose camera shows the present picture of an element. */
export async function launchWithCameraOn(element: Locator, videoFile: string): Promise<Browser> {
  const picture = (await element.screenshot()).toString('base64');
  const shades = await element.page().evaluate(drawShades, { picture, width: WIDTH, height: HEIGHT });
  writeFileSync(videoFile, toVideo(Buffer.from(shades)));
  return chromium.launch({
    executablePath: findBrowser(),
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      `--use-file-for-fake-video-capture=${videoFile}`,
    ],
  });
}

/** Runs in the page. Puts the picture in the middle of a grey frame, with one byte of brightness for each pixel. */
async function drawShades({ picture, width, height }: { picture: string; width: number; height: number }) {
  const bytes = Uint8Array.from(atob(picture), (char) => char.charCodeAt(0));
  const image = await createImageBitmap(new Blob([bytes]));
  const context = new OffscreenCanvas(width, height).getContext('2d');
  if (!context) throw new Error('No canvas');
  context.fillStyle = 'grey';
  context.fillRect(0, 0, width, height);
  const size = height * 0.7;
  context.drawImage(image, (width - size) / 2, (height - size) / 2, size, size);
  const { data } = context.getImageData(0, 0, width, height);
  return Array.from({ length: width * height }, (_, pixel) => data[pixel * 4 + 1] ?? 0);
}

/** An uncompressed video without colour. It has one frame, which Chromium repeats. */
function toVideo(shades: Buffer): Buffer {
  const colours = Buffer.alloc((WIDTH * HEIGHT) / 2, 128);
  const header = `YUV4MPEG2 W${WIDTH} H${HEIGHT} F30:1 Ip A1:1 C420mpeg2\nFRAME\n`;
  return Buffer.concat([Buffer.from(header), shades, colours]);
}
