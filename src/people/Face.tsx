/*
 * Draws a person's avatar; the colour comes from the id and not the name, so renaming someone
 * changes only the default initials.
 */
import { firstTwoLetters, paletteColorFor } from '../core/text/initials';
import { PlainAvatar } from '../ui/look/PlainAvatar';

interface FaceProps {
  id: string;
  name: string;
  avatar?: string;
  size: number;
  initials?: string;
}

/** The picture beside a name. */
export const Face = ({ id, name, avatar, size, initials = firstTwoLetters(name) }: FaceProps) => (
  <PlainAvatar initials={initials} color={paletteColorFor(id)} avatar={avatar} size={size} />
);
