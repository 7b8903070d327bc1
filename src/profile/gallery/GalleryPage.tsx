import { type ReactNode, useEffect, useRef, useState } from 'react';

/** As far beyond the window as pages are drawn. */
const REACH = '1200px';

interface GalleryPageProps {
  className?: string;
  children: () => ReactNode;
}

/** One page of a long list. Far from the window it is an empty place of the same height. */
export function GalleryPage({ className, children }: GalleryPageProps) {
  const box = useRef<HTMLDivElement>(null);
  const [height, setHeight] = useState<number | null>(null);

  useEffect(() => {
    const element = box.current;
    if (!element) return;
    const observer = new IntersectionObserver(
      (entries) => {
        const isNear = entries.at(-1)?.isIntersecting ?? true;
        setHeight((held) => (isNear ? null : (held ?? element.offsetHeight)));
      },
      { rootMargin: REACH, scrollMargin: REACH },
    );
    observer.observe(element);
    return () => observer.disconnect();
  }, []);

  return (
    <div ref={box} className={height === null ? className : undefined} style={height === null ? undefined : { height }}>
      {height === null && children()}
    </div>
  );
}
