import { type ReactNode, useEffect, useRef, useState } from 'react';

/** Pages are drawn up to this distance from the window. */
const REACH = '1200px';

interface GalleryPageProps {
  className?: string;
  children: () => ReactNode;
}

/** One page of a long list. Far from the window only an empty place of the same height is drawn. */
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
