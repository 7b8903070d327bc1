import { type AvatarColor, AVATAR_PALETTE, sumOfCodes } from '../core/text/initials';

/** Red would look like a warning in the address book. */
const PALETTE = AVATAR_PALETTE.slice(0, 6);

/** The colour of a person without a chat, chosen by id or name. */
export const contactColorFor = (key: string): AvatarColor => PALETTE[sumOfCodes(key) % PALETTE.length] as AvatarColor;
