/** The font size for letters that must fit a given box: fixed pixels, which a personal theme leaves alone. */
export const fontSizeToken = (px: number): string => `${Math.round(px * 10) / 10}px`;
