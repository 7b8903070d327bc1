import { type ComponentPropsWithRef, type PointerEvent, useState } from 'react';
import { cn } from '../ui/cn';
import { Counter, formatCount } from '../ui/controls/Counter';
import { SAID_ONCE } from '../ui/controls/named';
import { type IconName, TCIcon } from '../ui/look/TCIcon';
import styles from './RailButton.module.css';

interface RailButtonProps extends Omit<ComponentPropsWithRef<'button'>, 'type'> {
  item: { icon: IconName; label: string };
  isActive: boolean | 'on-phone';
  /** The number of unread messages in this section. */
  count?: number;
}

/** A button of the navigation. On a phone, a circle spreads from the finger. */
export function RailButton({ item, isActive, count = 0, className, ...attributes }: RailButtonProps) {
  const [ripple, setRipple] = useState<Ripple | null>(null);

  const handlePointerDown = (event: PointerEvent<HTMLButtonElement>) => {
    if (event.button !== 0) return;
    const circle = circleAround(event); // Read the event now: React may run the state update after the event has ended.
    setRipple((last) => ({ key: (last?.key ?? 0) + 1, ...circle }));
  };

  return (
    <button
      {...attributes}
      type="button"
      title={item.label}
      aria-label={count > 0 ? `${item.label}, ${formatCount(count)}` : item.label}
      {...SAID_ONCE}
      aria-current={isActive && !attributes['aria-haspopup'] ? 'page' : undefined}
      className={cn(
        styles.button,
        isActive && styles.active,
        isActive === 'on-phone' && styles.activeOnPhone,
        className,
      )}
      onPointerDown={handlePointerDown}
    >
      {ripple && (
        <span className={styles.ripples}>
          <span
            key={ripple.key}
            className={styles.ripple}
            style={ripple.style}
            onAnimationEnd={() => setRipple(null)}
          />
        </span>
      )}
      <TCIcon name={item.icon} size={24} />
      {count > 0 && <Counter count={count} className={styles.count} />}
    </button>
  );
}

interface Ripple {
  key: number;
  style: { left: number; top: number; width: number; height: number };
}

/** The smallest circle around the finger that covers the whole button. */
function circleAround({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>): Pick<Ripple, 'style'> {
  const { left, top, width, height } = currentTarget.getBoundingClientRect();
  const x = clientX - left;
  const y = clientY - top;
  const radius = Math.hypot(Math.max(x, width - x), Math.max(y, height - y));
  return { style: { left: x - radius, top: y - radius, width: radius * 2, height: radius * 2 } };
}
