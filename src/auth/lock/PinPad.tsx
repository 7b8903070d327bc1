import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { isRecent } from '../../core/is-recent';
import { forgetEnter } from '../../core/user-acts';
import { cn } from '../../ui/cn';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './PinPad.module.css';

const LENGTH = 4;
const SHAKE_MS = 380;
/** How long people take for a needless Enter after the last digit. */
const HABIT_MS = 1000;

interface PinPadProps {
  title: string;
  subtitle?: string;
  error?: string;
  /** Receives the four digits. Returns false to refuse them. */
  onComplete: (code: string) => unknown;
  /** More actions below the keys. */
  children?: ReactNode;
}

/** Reads four digits from the screen or the keyboard. */
export function PinPad({ title, subtitle, error, onComplete, children }: PinPadProps) {
  const [digits, setDigits] = useState('');
  const [isBusy, setIsBusy] = useState(false);
  const [isShaking, setIsShaking] = useState(false);
  const pad = useRef<HTMLDivElement>(null);

  const submit = async (code: string) => {
    setIsBusy(true);
    try {
      const isRefused = (await onComplete(code)) === false;
      if (!isRefused) {
        ignoreNextEnter();
        return setDigits('');
      }
      setIsShaking(true);
      setTimeout(() => {
        setIsShaking(false);
        setDigits('');
      }, SHAKE_MS);
    } finally {
      setIsBusy(false);
    }
  };
  const addDigit = (digit: string) => {
    if (isBusy || digits.length === LENGTH) return;
    setDigits(digits + digit);
    if (digits.length === LENGTH - 1) void submit(digits + digit);
  };
  const removeDigit = () => {
    if (!isBusy) setDigits(digits.slice(0, -1));
  };

  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    // While the lock covers the page, keys must not reach a keypad below it.
    if (pad.current?.closest('[inert]')) return;
    // A key that is held down would use up the attempts.
    if (event.repeat || event.ctrlKey || event.metaKey || event.altKey) return;
    if (/^\d$/.test(event.key)) addDigit(event.key);
    else if (event.key === 'Backspace') removeDigit();
    else return;
    // The last digit opens the lock at once. The message field below would then receive it as text.
    event.preventDefault();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => handleKeyDown(event);
    // Must run first, because the lock screen stops all keys before they reach the page.
    window.addEventListener('keydown', listener, true);
    return () => window.removeEventListener('keydown', listener, true);
  }, []);

  const drawDigit = (digit: string) => (
    <button key={digit} type="button" disabled={isBusy} className={styles.key} onClick={() => addDigit(digit)}>
      {digit}
    </button>
  );
  return (
    <div ref={pad} className={styles.pad}>
      {/* The title asks for the next step, such as repeating a new passcode. */}
      <h2 aria-live="polite" className={styles.title}>
        {title}
      </h2>
      <p className={styles.subtitle}>{subtitle}</p>
      <div
        role="img"
        aria-label={`Введено цифр: ${digits.length} из ${LENGTH}`}
        className={cn(styles.dots, isShaking && styles.shaking)}
      >
        {Array.from({ length: LENGTH }, (_, index) => (
          <i key={index} className={cn(styles.dot, index < digits.length && styles.filled)} />
        ))}
      </div>
      <p role="alert" className={styles.error}>
        {error}
      </p>
      <div className={styles.keys}>
        {[...'123456789'].map(drawDigit)}
        <span />
        {drawDigit('0')}
        <button type="button" aria-label="Удалить" disabled={isBusy} className={styles.key} onClick={removeDigit}>
          <TCIcon name="close" size={24} />
        </button>
      </div>
      {children}
    </div>
  );
}

/**
 * The last digit has already opened the lock or closed the keypad. An Enter that follows it from habit would send the text
 * that now has the focus, or press a button there.
 */
function ignoreNextEnter(): void {
  const acceptedAt = Date.now();
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Enter' && (event.repeat || isRecent(acceptedAt, HABIT_MS))) {
      event.preventDefault();
      event.stopPropagation();
      return;
    }
    forgetEnter();
    window.removeEventListener('keydown', handleKeyDown, true);
  };
  window.addEventListener('keydown', handleKeyDown, true);
}
