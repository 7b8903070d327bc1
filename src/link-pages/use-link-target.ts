import { useEffect, useState } from 'react';
import { useCurrentUser } from '../auth/use-current-user';
import { goToPage } from '../core/page-address';
import { useAuthStore } from '../core/stores/auth-store';
import { Refusal } from '../ui/layers/refusals';
import { useIsShown } from '../ui/hooks/use-is-shown';

interface Answer<Target> {
  code: string;
  target: Target | null;
  refusal: Refusal | null;
}

/**
 * The target of a link. `code` is the part of the address that identifies it. `load` requests the target and must
 * always be the same function.
 */
export function useLinkTarget<Target>(code: string, load: (code: string) => Promise<Target | null>) {
  const session = useCurrentUser();
  const isSignedIn = useAuthStore((state) => state.user !== null);
  const [answer, setAnswer] = useState<Answer<Target> | null>(null);
  const [isOpening, setOpening] = useState(false);
  const isShown = useIsShown();

  useEffect(() => {
    if (!code) return;
    let isWanted = true;
    const read = async () => {
      const read = await settle(load(code));
      if (isWanted) setAnswer({ code, ...read });
    };
    void read();
    return () => {
      isWanted = false;
    };
  }, [code, load]);

  /** Opens the page that `enter` resolves with. A visitor without a session signs in first and then returns here. */
  const open = async (enter: () => Promise<string>) => {
    if (!isSignedIn) {
      goToPage(`/login?next=${encodeURIComponent(location.pathname)}`);
      return;
    }
    setOpening(true);
    const { target, refusal } = await settle(enter());
    if (!isShown.current) return;
    if (target) {
      // "Back" leads to the chats. This page would offer to open the same once more, as if it had failed.
      goToPage('/m', { replace: true });
      goToPage(target);
    } else setAnswer({ code, target: null, refusal });
    setOpening(false);
  };

  const isAnswered = code === '' || answer?.code === code;
  return {
    target: answer?.code === code ? answer.target : null,
    refusal: answer?.code === code ? answer.refusal : null,
    isSignedIn,
    isOpening,
    open,
    // The button depends on whether the user is signed in.
    isLoading: !isAnswered || (!isSignedIn && session.isAuthChecking),
  };
}

async function settle<Value>(call: Promise<Value>): Promise<{ target: Value | null; refusal: Refusal | null }> {
  try {
    return { target: await call, refusal: null };
  } catch (error) {
    if (error instanceof Refusal) return { target: null, refusal: error };
    throw error;
  }
}
