import { cn } from '../cn';
import { type IconName, TCIcon } from './TCIcon';
import styles from './IconTile.module.css';

export type TileTone = 'accent' | 'green' | 'orange' | 'purple' | 'red' | 'neutral';

interface IconTileProps {
  icon: IconName;
  tone?: TileTone;
  /** For the top of a screen instead of a row. */
  large?: boolean;
}

/** An icon on a light background in its colour. */
export function IconTile({ icon, tone = 'accent', large = false }: IconTileProps) {
  return (
    <span className={cn(styles.tile, styles[tone], large && styles.large)}>
      <TCIcon name={icon} size={large ? 28 : 18} />
    </span>
  );
}
