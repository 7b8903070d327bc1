import type { ComponentType } from 'react';
import { runWhenIdle } from '../platform/idle';
import { late } from '../ui/layers/late';
import { ErrorBoundary } from './ErrorBoundary';

/**
 * Something that lies over the page and can wait: its code is loaded once the page has nothing better to do. When it
 * fails, nothing else does.
 */
export function latePart(load: () => Promise<ComponentType>): ComponentType {
  const Part = late(async () => {
    await new Promise<void>((resolve) => runWhenIdle(resolve));
    return load();
  });
  return function LatePart() {
    return (
      <ErrorBoundary>
        <Part />
      </ErrorBoundary>
    );
  };
}
