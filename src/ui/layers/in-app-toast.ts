import { create } from 'zustand';

export interface InAppToast {
  title?: string;
  body?: string;
  /** Whether it tells of something new, a thing done or a failure; the first without a word. */
  tone?: 'notice' | 'success' | 'error';
  /** The chat that a press opens. */
  chatId?: string;
  /** Given when a toast may take the place of an earlier one: that with the same id. */
  id?: string;
}

export interface ShownToast extends InAppToast {
  id: string;
}

const MAX_SHOWN = 3;
let count = 0;

/** The toasts on screen, oldest first. */
export const useInAppToasts = create<{ toasts: readonly ShownToast[] }>()(() => ({ toasts: [] }));

/** Shows a short message over the app, which goes by itself. */
export function showInAppToast(toast: InAppToast): void {
  // A new object even for the same words: it stays for its full time again.
  const next = { ...toast, id: toast.id ?? `toast-${++count}` };
  useInAppToasts.setState(({ toasts }) => {
    const isShown = toasts.some(({ id }) => id === next.id);
    if (isShown) return { toasts: toasts.map((shown) => (shown.id === next.id ? next : shown)) };
    return { toasts: [...toasts, next].slice(-MAX_SHOWN) };
  });
}

export function hideInAppToast(toast: ShownToast): void {
  useInAppToasts.setState(({ toasts }) => ({ toasts: toasts.filter((shown) => shown !== toast) }));
}
