import { type ComponentType, useEffect, useRef } from 'react';
import { onAccountReset } from '../core/session';
import { localKeys, readLocalValue, storeLocalValue } from '../platform/local-storage';
import { lateExtra } from '../ui/layers/late';

const KEY = 'chat:banner-height:';

onAccountReset(() => {
  for (const key of localKeys(KEY)) storeLocalValue(key, null);
});

/**
 * A banner above the chats. Until its code has loaded, it takes as much room as on the last visit, so that the chats
 * do not move away under the pointer.
 */
export function lateBanner<P extends object>(name: string, load: () => Promise<ComponentType<P>>) {
  const key = KEY + name;
  const Banner = lateExtra(load, () => <div style={{ height: Number(readLocalValue(key)) || 0 }} />);

  return function KeptRoom(props: P) {
    const room = useRef<HTMLDivElement>(null);
    useEffect(() => {
      const element = room.current;
      if (!element) return;
      const observer = new ResizeObserver(() => {
        storeLocalValue(key, element.offsetHeight > 0 ? String(element.offsetHeight) : null);
      });
      observer.observe(element);
      return () => observer.disconnect();
    }, []);
    // The room includes the margins of the banner.
    return (
      <div ref={room} style={{ display: 'flow-root', flex: 'none' }}>
        <Banner {...props} />
      </div>
    );
  };
}
