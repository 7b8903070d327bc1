import { createContext, type CSSProperties } from 'react';

/** True in posts of the feed. All their pictures have the same width and shape, so that they look uniform. */
export const PostFrameContext = createContext(false);

export const POST_RATIO = 16 / 9;
/** The frame shape of a carousel in which all pictures are upright. */
export const UPRIGHT_POST_RATIO = 9 / 16;

export const postFrameStyle = (ratio: number): CSSProperties => ({ width: '100%', aspectRatio: ratio, minHeight: 0 });
