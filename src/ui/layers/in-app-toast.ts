import { create } from 'zustand';

export interface InAppToast {
  title?: string;
  body?: string;
  /** New information, a success or a failure. The default is "notice". */
  tone?: 'notice' | 'success' | 'error';
  /** The chat that opens when the user presses the toast. */
  chatId?: string;
  /** Opens something else than a chat. */
  onPress?: () => void;
  /** A toast with the same id is replaced. */
  id?: string;
  /** Tells what still goes on. Stays until it is replaced, or the user hides it. */
  stays?: boolean;
}

export interface ShownToast extends InAppToast {
  id: string;
}

const MAX_SHOWN = 3;
let count = 0;

/** The toasts on screen, oldest first. */
export const useInAppToasts = create<{ toasts: readonly ShownToast[] }>()(() => ({ toasts: [] }));

/** Shows a short message above the app. It disappears by itself. */
export function showInAppToast(toast: InAppToast): void {
  // A new object restarts the time, even if the text is the same.
  const next = { ...toast, id: toast.id ?? `toast-${++count}` };
  useInAppToasts.setState(({ toasts }) => {
    const isShown = toasts.some(({ id }) => id === next.id);
    if (isShown) return { toasts: toasts.map((shown) => (shown.id === next.id ? next : shown)) };
    return { toasts: [...toasts, next].slice(-MAX_SHOWN) };
  });
}

/** How many more toasts can be shown before the oldest one has to go. */
export const toastRoom = (): number => MAX_SHOWN - useInAppToasts.getState().toasts.length;

export function hideInAppToast(toast: ShownToast): void {
  useInAppToasts.setState(({ toasts }) => ({ toasts: toasts.filter((shown) => shown !== toast) }));
}

/** Hides what is no longer true. */
export const withdrawInAppToast = (withdrawnId: string): void =>
  useInAppToasts.setState(({ toasts }) => ({ toasts: toasts.filter(({ id }) => id !== withdrawnId) }));
