import { firstTwoLetters, paletteColorFor } from '../core/text/initials';
import { PlainAvatar } from '../ui/look/PlainAvatar';

interface FaceProps {
  id: string;
  name: string;
  avatar?: string;
  size: number;
  initials?: string;
}

/** The picture beside a name. Screen readers skip it, because the name says the same. */
export function Face({ id, name, avatar, size, initials = firstTwoLetters(name) }: FaceProps) {
  return (
    <span aria-hidden="true">
      <PlainAvatar initials={initials} color={paletteColorFor(id)} avatar={avatar} size={size} />
    </span>
  );
}
