import { useEffect, useState } from 'react';
import { cn } from '../../ui/cn';
import { IconBtn } from '../../ui/controls/IconBtn';
import styles from './FullScreenExit.module.css';

const SHOWN_MS = 2200;

/**
 * The button that ends the full screen. With a mouse, it appears after a movement. On a touch screen, it is always
 * visible.
 */
export function FullScreenExit({ onPress }: { onPress: () => void }) {
  const [isShown, setIsShown] = useState(false);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const handleMove = ({ pointerType }: PointerEvent) => {
      if (pointerType !== 'mouse') return;
      setIsShown(true);
      clearTimeout(timer);
      timer = setTimeout(() => setIsShown(false), SHOWN_MS);
    };
    window.addEventListener('pointermove', handleMove);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('pointermove', handleMove);
    };
  }, []);

  return (
    <IconBtn
      icon="eye"
      title="Выйти из полноэкранного режима"
      className={cn(styles.exit, isShown && styles.shown)}
      onClick={onPress}
    />
  );
}
