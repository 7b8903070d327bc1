import { create } from 'zustand';

export interface InAppToast {
  /** A toast takes the place of the one with the same id. */
  id: string;
  /** The chat it is about; empty, or a word such as "notes", when it is about none. */
  chatId: string;
  /** The title line. */
  chatName?: string;
  body: string;
}

const MAX_SHOWN = 3;

/** The toasts on screen, oldest first. */
export const useInAppToasts = create<{ toasts: readonly InAppToast[] }>()(() => ({ toasts: [] }));

/** Shows a short message over the app, which goes by itself. */
export function showInAppToast(toast: InAppToast): void {
  useInAppToasts.setState(({ toasts }) => {
    const isShown = toasts.some((shown) => shown.id === toast.id);
    // A new object even for the same words: it stays for its full time again.
    if (isShown) return { toasts: toasts.map((shown) => (shown.id === toast.id ? { ...toast } : shown)) };
    return { toasts: [...toasts, toast].slice(-MAX_SHOWN) };
  });
}

export function hideInAppToast(toast: InAppToast): void {
  useInAppToasts.setState(({ toasts }) => ({ toasts: toasts.filter((shown) => shown !== toast) }));
}
