import { createContext, type CSSProperties } from 'react';

/** Posts of the feed show all pictures in one width and shape, so that they stand below each other like a series. */
export const PostFrameContext = createContext(false);

export const POST_RATIO = 16 / 9;
/** Of a carousel whose pictures are all upright. */
export const UPRIGHT_POST_RATIO = 9 / 16;

export const postFrameStyle = (ratio: number): CSSProperties => ({ width: '100%', aspectRatio: ratio, minHeight: 0 });
