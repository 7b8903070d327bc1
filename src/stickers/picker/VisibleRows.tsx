import { type ReactNode, type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react';
import styles from './VisibleRows.module.css';

/** Rows are rendered when they are this close to the visible area. The area is updated in steps of `STEP_PX`. */
const REACH_PX = 320;
const STEP_PX = 40;

export interface GridRow {
  key: string;
  height: number;
}

interface VisibleRowsProps<R extends GridRow> {
  rows: readonly R[];
  children: (row: R) => ReactNode;
}

/**
 * Renders only the rows of a long grid that are near the visible area. So thousands of cells are as fast as one screen.
 * The parent element must be the one that scrolls.
 */
export function VisibleRows<R extends GridRow>({ rows, children }: VisibleRowsProps<R>) {
  const frame = useRef<HTMLDivElement>(null);
  const tops = useMemo(() => topsOf(rows), [rows]);
  const { top, bottom } = useVisiblePart(frame);
  return (
    <div ref={frame} className={styles.rows} style={{ height: tops.at(-1) }}>
      {rows.map((row, index) => {
        const start = tops[index] ?? 0;
        if (start + row.height <= top || start >= bottom) return null;
        return (
          <div key={row.key} className={styles.row} style={{ top: start, height: row.height }}>
            {children(row)}
          </div>
        );
      })}
    </div>
  );
}

/** The position of each row, and the end of the last one. */
export function topsOf(rows: readonly GridRow[]): number[] {
  const tops = [0];
  for (const { height } of rows) tops.push((tops.at(-1) ?? 0) + height);
  return tops;
}

/** The width of a grid. 0 until it is known. */
export function useWidth(element: RefObject<HTMLElement | null>): number {
  const [width, setWidth] = useState(0);
  useLayoutEffect(() => {
    const { current } = element;
    if (!current) return;
    const measure = () => setWidth(current.clientWidth);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(current);
    return () => observer.disconnect();
  }, [element]);
  return width;
}

/** At first only the visible area, so that it appears quickly. One frame later the area around it too. */
function useVisiblePart(rows: RefObject<HTMLElement | null>) {
  const [part, setPart] = useState({ top: 0, bottom: 0 });
  useLayoutEffect(() => {
    const scroller = rows.current?.parentElement;
    if (!scroller) return;
    let frame = 0;
    const read = (reach: number) => {
      const start = scroller.scrollTop;
      const top = Math.floor((start - reach) / STEP_PX) * STEP_PX;
      const bottom = Math.ceil((start + scroller.clientHeight + reach) / STEP_PX) * STEP_PX;
      setPart((before) => (before.top === top && before.bottom === bottom ? before : { top, bottom }));
    };
    const schedule = () => {
      frame ||= requestAnimationFrame(() => {
        frame = 0;
        read(REACH_PX);
      });
    };
    read(0);
    schedule();
    scroller.addEventListener('scroll', schedule, { passive: true });
    const observer = new ResizeObserver(schedule);
    observer.observe(scroller);
    return () => {
      scroller.removeEventListener('scroll', schedule);
      observer.disconnect();
      cancelAnimationFrame(frame);
    };
  }, [rows]);
  return part;
}
