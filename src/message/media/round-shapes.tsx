/** The shapes of video notes. */

/** Paths in a square of 216 units. */
const OUTLINES = {
  heart:
    'M108 212C60 176 0 130 0 68C0 28 28 4 60 4C82 4 99 16 108 34C117 16 134 4 156 4C188 4 216 28 216 68C216 130 156 176 108 212Z',
  star: 'M94 19Q108 -5 122 19L141 53Q147 64 159 66L197 74Q224 79 205 100L179 129Q171 137 172 149L177 188Q180 216 154 204L119 188Q108 183 97 188L62 204Q36 216 39 188L44 149Q45 137 37 129L11 100Q-8 79 19 74L57 66Q69 64 75 53Z',
  /** This shape has six corners despite its name. */
  pentagon:
    'M209 112Q216 137 198 155L155 198Q137 216 112 209L54 194Q29 187 22 162L7 104Q0 79 18 61L61 18Q79 0 104 7L162 22Q187 29 194 54Z',
  flower:
    'M62 44.7A46 46 0 1 1 154 44.7A46 46 0 1 1 182.4 132.2A46 46 0 1 1 108 186.2A46 46 0 1 1 33.6 132.2A46 46 0 1 1 62 44.7Z',
};

/** Whether a shape needs `RoundShapeClipPaths` in the page. */
export const isNamedShape = (shape = ''): boolean => Object.hasOwn(OUTLINES, shape);

/** The clip path of a shape. Unknown shapes become a circle. */
export function roundShapeClipPath(shape = 'circle'): string {
  if (shape === 'square') return 'inset(0 round 14%)';
  return isNamedShape(shape) ? `url(#round-shape-${shape})` : 'circle(50% at 50% 50%)';
}

/**
 * The clip paths that the named shapes refer to. The element takes no space, and the paths scale to the clipped
 * element.
 */
export const RoundShapeClipPaths = () => (
  <svg width="0" height="0" aria-hidden="true" style={{ position: 'absolute' }}>
    {Object.entries(OUTLINES).map(([shape, outline]) => (
      <clipPath key={shape} id={`round-shape-${shape}`} clipPathUnits="objectBoundingBox">
        <path d={outline} transform="scale(0.0046296)" />
      </clipPath>
    ))}
  </svg>
);
