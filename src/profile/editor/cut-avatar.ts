import type { Area } from 'react-easy-crop';
import { CANVAS_IS_HIDDEN, canReadCanvas } from '../../platform/browser/canvas';
import { outputOf } from './crop-rules';
import type { ChosenPicture } from './use-chosen-picture';

const QUALITY = 0.92;

/**
 * Cuts a square out of a picture and scales it to `side` pixels. Fails when the file is not a picture, or when the browser
 * hides the result from the page. The whole picture must not go out instead: it can tell where it was taken.
 */
export async function cutAvatar({ file, url }: ChosenPicture, area: Area | null, side: number): Promise<File> {
  if (!canReadCanvas()) throw new Error(CANVAS_IS_HIDDEN);
  const { type, name } = outputOf(file);
  try {
    if (!area) throw new Error('Not a picture');
    const image = new Image();
    image.src = url;
    await image.decode();
    const blob = await encode(draw(image, area, side, type), type);
    return new File([blob], name, { type });
  } catch (cause) {
    throw new Error('Не удалось подготовить обрезанное изображение', { cause });
  }
}

function draw(image: HTMLImageElement, { x, y, width, height }: Area, side: number, type: string): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = side;
  canvas.height = side;
  const context = canvas.getContext('2d');
  if (!context) throw new Error('No canvas');
  if (type === 'image/jpeg') {
    // Otherwise transparent areas would become black.
    context.fillStyle = '#fff';
    context.fillRect(0, 0, side, side);
  }
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, x, y, width, height, 0, 0, side, side);
  return canvas;
}

const encode = (canvas: HTMLCanvasElement, type: string): Promise<Blob> =>
  new Promise((resolve, reject) => {
    // A browser that does not support the type returns a picture of another type.
    canvas.toBlob(
      (blob) => (blob?.type === type ? resolve(blob) : reject(new Error(`Not encoded as ${type}`))),
      type,
      QUALITY,
    );
  });
