import { type ComponentType, lazy, Suspense } from 'react';
import { runWhenIdle } from '../platform/idle';
import { ErrorBoundary } from './ErrorBoundary';

/**
 * Something that lies over the page and can wait: its code is fetched once the page has nothing better to do. When it
 * fails, nothing else does.
 */
export function latePart(load: () => Promise<ComponentType>): ComponentType {
  const Part = lazy(async () => {
    await new Promise<void>((resolve) => runWhenIdle(resolve));
    return { default: await load() };
  });
  return function LatePart() {
    return (
      <ErrorBoundary>
        <Suspense>
          <Part />
        </Suspense>
      </ErrorBoundary>
    );
  };
}
