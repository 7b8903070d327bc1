import { type ComponentType, useEffect, useRef } from 'react';
import { readLocalValue, storeLocalValue } from '../platform/browser/local-storage';
import { isBannerPlanned } from '../ui/layers/banner-plan';
import { lateExtra } from '../ui/layers/late';
import styles from './late-banner.module.css';

const HEIGHT = 'chat:banner-height:';

/**
 * A banner above the chats. Until its code has loaded, it takes as much room as it will need, so that the chats do not
 * move away under the pointer. `usualHeight` is that of its card, for a banner that this device has not shown yet.
 */
export function lateBanner<P extends object>(name: string, usualHeight: string, load: () => Promise<ComponentType<P>>) {
  const Room = () => {
    const height = Number(readLocalValue(HEIGHT + name));
    return (
      isBannerPlanned(name) && (
        <div className={styles.room} style={height > 0 ? { height } : { gridTemplateRows: usualHeight }} />
      )
    );
  };
  const Banner = lateExtra(load, Room);

  return function KeptRoom(props: P) {
    const room = useRef<HTMLDivElement>(null);
    useEffect(() => {
      const element = room.current;
      if (!element) return;
      const observer = new ResizeObserver(() => {
        if (element.offsetHeight > 0) storeLocalValue(HEIGHT + name, String(element.offsetHeight));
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
