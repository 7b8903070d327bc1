/*
 * Draws a bot's avatar, handing over initials from its name and a colour picked by id, so renaming
 * does not change the colour.
 */
import { firstTwoLetters, paletteColorFor } from '../core/text/initials';
import { PlainAvatar } from '../ui/look/PlainAvatar';
import type { Bot } from './bots-api';

interface BotPictureProps {
  bot: Pick<Bot, 'id' | 'name' | 'avatarUrl'>;
  size: number;
}

export const BotPicture = ({ bot: { id, name, avatarUrl }, size }: BotPictureProps) => (
  <PlainAvatar initials={firstTwoLetters(name)} color={paletteColorFor(id)} avatar={avatarUrl} size={size} />
);
