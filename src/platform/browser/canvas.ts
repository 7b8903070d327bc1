const PAINT = [255, 128, 0, 255];
const SIDE = 8;
/** Some browsers change single values a little, which nobody sees. */
const SLIGHT = 16;

/** The message where `canReadCanvas` is false and only a readable canvas would help. */
export const CANVAS_IS_HIDDEN =
  'Браузер не даёт сайту обработать фото. Разрешите это в адресной строке и попробуйте ещё раз.';

/**
 * Whether the page can read, encode and film what it has painted. Browsers that resist fingerprinting return coloured
 * stripes instead, until the user allows this site to read pictures. If this is called right in a press, they ask
 * the user by themselves. The answer can change at any time.
 */
export function canReadCanvas(): boolean {
  const context = document.createElement('canvas').getContext('2d');
  if (!context) return false;
  context.fillStyle = `rgb(${PAINT.slice(0, 3).join()})`;
  context.fillRect(0, 0, SIDE, SIDE);
  const { data } = context.getImageData(0, 0, SIDE, SIDE);
  const kept = data.filter((value, index) => Math.abs(value - (PAINT[index % PAINT.length] ?? 0)) < SLIGHT);
  return kept.length > data.length / 2;
}
