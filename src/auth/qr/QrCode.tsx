import { useMemo } from 'react';
import { encode } from 'uqr';
import { cn } from '../../ui/cn';
import styles from './QrCode.module.css';

interface QrCodeProps {
  /** The text to encode. Nothing is drawn for an empty text. */
  value: string;
  /** The width and height in pixels. */
  size?: number;
  className?: string;
}

export function QrCode({ value, size = 220, className }: QrCodeProps) {
  const code = useMemo(() => drawCode(value), [value]);
  return (
    <svg
      role="img"
      aria-label="QR-код"
      width={size}
      height={size}
      viewBox={`0 0 ${code.width} ${code.width}`}
      shapeRendering="crispEdges"
      className={cn(styles.code, className)}
    >
      <path d={code.path} />
    </svg>
  );
}

/** Draws the dark modules as one path, with an empty border of one module. */
function drawCode(value: string): { width: number; path: string } {
  try {
    const { size, data } = encode(value, { ecc: 'M', border: 1 });
    const rows = value
      ? data.map((row, y) => row.map((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : '')).join(''))
      : [];
    return { width: size, path: rows.join('') };
  } catch (error) {
    console.error('[qr] the text does not fit into a code', error);
    return { width: 1, path: '' };
  }
}
