import { useEffect, useRef, useState } from 'react';
import { setupAppLifecycle } from '../auth/app-lifecycle';
import { useAuthStore } from '../core/stores/auth-store';
import { lateExtra } from '../ui/layers/late';
import { reportOpening } from './onboarding-api';
import { shownChatId, useShellStore } from './shell-state';
import { useQuietMoment } from './use-quiet-moment';

// Loaded late, because most users have already answered.
const SourceQuestion = lateExtra(() => import('./SourceQuestion').then((module) => module.SourceQuestion));

const REPORT_AFTER_MS = 1200;

/** Asks users once where they heard of the app. Each time the app opens, the service tells whether to ask. */
export function FirstRunFlow() {
  const { isSourceMissing, handleAnswered } = useOpenReports();
  const [isPutOff, setPutOff] = useState(false);
  const isReading = useShellStore((state) => shownChatId(state) !== null);
  const isLoaded = useLoadedQuestion(isSourceMissing);
  const isDue = useQuietMoment(isLoaded && isSourceMissing && !isPutOff, isReading);
  return isDue ? <SourceQuestion onAnswered={handleAnswered} onPutOff={() => setPutOff(true)} /> : null;
}

/** While the question loads, the user may open the first chat. So the moment for it is chosen afterwards. */
function useLoadedQuestion(isNeeded: boolean): boolean {
  const [isLoaded, setLoaded] = useState(false);
  useEffect(() => {
    if (isNeeded) void SourceQuestion.preload().then(() => setLoaded(true));
  }, [isNeeded]);
  return isLoaded;
}

/** The id of this opening of the app. A return to the front counts as a new opening. */
let openId: string | undefined;

/** Reports each opening of the app to the service, and reads whether to ask the question. */
function useOpenReports() {
  const userId = useAuthStore(({ user }) => user?.id);
  const [isSourceMissing, setSourceMissing] = useState(false);
  /** Only the answer to the newest report counts. */
  const newest = useRef(0);

  useEffect(() => {
    if (!userId) return;
    const report = async () => {
      newest.current += 1;
      const number = newest.current;
      try {
        openId ??= crypto.randomUUID();
        const isSourceKnown = await reportOpening(openId);
        if (number === newest.current) setSourceMissing(!isSourceKnown);
      } catch {
        // The next opening reports again.
      }
    };

    const timer = setTimeout(() => void report(), REPORT_AFTER_MS);
    const stop = setupAppLifecycle({
      onResume: () => {
        clearTimeout(timer);
        openId = undefined;
        void report();
      },
    });
    return () => {
      clearTimeout(timer);
      stop();
      newest.current += 1;
      setSourceMissing(false);
    };
  }, [userId]);

  const handleAnswered = () => {
    newest.current += 1;
    setSourceMissing(false);
  };
  return { isSourceMissing, handleAnswered };
}
