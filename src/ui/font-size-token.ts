/** A font size in fixed pixels, for letters that must fit into a box. Personal themes do not change it. */
export const fontSizeToken = (px: number): string => `${Math.round(px * 10) / 10}px`;
