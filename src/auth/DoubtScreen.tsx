import { type ReactNode, useRef } from 'react';
import { Layer } from '../ui/layers/Layer';
import { useFocusInside } from '../ui/layers/use-focus-inside';
import { AppLoadingScreen } from './AppLoadingScreen';
import { useShutOut } from './lock/use-shut-out';
import { NoAnswerScreen } from './NoAnswerScreen';
import { useSessionState } from './session-state';

/** Covers the page while its user may have signed out in another tab. What they were doing goes on below. */
export function DoubtScreen() {
  const doubt = useSessionState((state) => state.doubt);
  return doubt && <Cover>{doubt === 'asking' ? <AppLoadingScreen /> : <NoAnswerScreen />}</Cover>;
}

function Cover({ children }: { children: ReactNode }) {
  const cover = useRef<HTMLDivElement>(null);
  useShutOut(cover);
  useFocusInside(cover);
  return (
    <Layer>
      <div ref={cover} role="dialog" aria-modal="true" aria-label="Проверка входа" tabIndex={-1}>
        {children}
      </div>
    </Layer>
  );
}
