/*
 * Draws a strip of tabs whose active one is set by the caller through `activeId`. The arrow keys
 * move just the focus; Enter or Space then picks the focused tab, as on any button.
 */
import { type ComponentPropsWithoutRef, type KeyboardEvent, useEffect, useRef } from 'react';
import { cn } from '../cn';
import { scrollToMiddle } from '../scroll-to-middle';
import { Words } from '../look/Words';
import { Counter } from './Counter';
import styles from './Tabs.module.css';

interface Tab {
  id: string;
  label: string;
  /** Shown above 0. */
  count?: number;
}

interface TabsProps {
  /** Accessible name of the strip. */
  label: string;
  tabs: readonly Tab[];
  activeId: string;
  /**
   * Not called for a tab whose `tabProps` bring their own `onClick`, which replaces this one.
   */
  onPick: (id: string) => void;
  /** More handlers for a tab, for example for its menu. */
  tabProps?: (tab: Tab) => Omit<ComponentPropsWithoutRef<'button'>, 'type' | 'role'>;
  className?: string;
}

/** A strip of tabs that scrolls sideways. The active tab moves to the middle. */
export function Tabs({ label, tabs, activeId, onPick, tabProps, className }: TabsProps) {
  const strip = useRef<HTMLDivElement>(null);

  // Runs after the page has been updated, so `aria-selected` already stands on the new tab.
  useEffect(() => {
    scrollToMiddle(strip.current?.querySelector<HTMLElement>('[aria-selected="true"]'));
  }, [activeId]);

  const handleKeyDown = (event: KeyboardEvent<HTMLDivElement>) => {
    // Undefined for other keys, which are then left to the browser.
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    const buttons = [...event.currentTarget.querySelectorAll('button')];
    const focused = buttons.findIndex((button) => button === document.activeElement);
    // The strip itself can hold the focus because of its `tabIndex`. The index is then -1, and the
    // arrows do nothing here.
    if (!step || focused < 0) return;
    event.preventDefault();
    // Goes round at both ends. With 4 tabs, right from the last gives (3 + 1) % 4 = 0, and left
    // from the first gives -1 % 4 = -1, which `at` reads as the last.
    buttons.at((focused + step) % buttons.length)?.focus();
  };

  return (
    <div
      ref={strip}
      role="tablist"
      aria-label={label}
      tabIndex={-1}
      className={cn(styles.tabs, className)}
      onKeyDown={handleKeyDown}
    >
      {tabs.map((tab) => (
        <button
          key={tab.id}
          onClick={() => onPick(tab.id)}
          {...tabProps?.(tab)}
          type="button"
          role="tab"
          aria-selected={tab.id === activeId}
          tabIndex={tab.id === activeId ? 0 : -1}
          className={styles.tab}
        >
          <Words>{tab.label}</Words>
          {Boolean(tab.count) && <Counter muted count={tab.count ?? 0} className={styles.count} />}
        </button>
      ))}
    </div>
  );
}
