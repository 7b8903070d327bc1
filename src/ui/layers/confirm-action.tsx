import { createRoot } from 'react-dom/client';
import { usePageEnd } from '../../core/page-end';
import { ConfirmDialog, type ConfirmDialogProps } from './ConfirmDialog';

let isOpen = false;

/** Asks the user for confirmation, from code outside of components. */
export const confirmAction = (message: string, confirmLabel = 'Продолжить', subject?: string): Promise<boolean> =>
  askToConfirm({ title: 'Подтвердите действие', subject, message, confirmLabel, danger: false });

/** The same for an entry of a list. Names it, because the list may have moved under the press. */
export const confirmAbout = (name: string, message: string): Promise<boolean> =>
  askToConfirm({ title: name, message, confirmLabel: 'Продолжить', danger: false });

/** Shows a message that the user must not miss. Resolves when the user has closed it. */
export async function tellUser(title: string, message: string): Promise<void> {
  await askToConfirm({ title, message, confirmLabel: 'Понятно', cancelLabel: null, danger: false });
}

/** Like `confirmAction`, with a separate title. While a question is open, all others are answered with "no" at once. */
export function askToConfirm(question: Omit<ConfirmDialogProps, 'onConfirm' | 'onClose'>): Promise<boolean> {
  if (isOpen) return Promise.resolve(false);
  isOpen = true;
  const root = createRoot(document.createElement('div'));
  // The question was for the page's user. Nobody else may answer it.
  const stopWatching = usePageEnd.subscribe(({ isCovered }, before) => {
    if (!isCovered || before.isCovered) return;
    root.unmount();
    isOpen = false;
  });

  return new Promise((resolve) => {
    let isAnswered = false;
    const finish = (answer: boolean) => {
      if (isAnswered) return;
      isAnswered = true;
      // The dialog is still handling the press that closed it.
      queueMicrotask(() => {
        stopWatching();
        root.unmount();
        isOpen = false;
        resolve(answer);
      });
    };
    root.render(<ConfirmDialog {...question} onConfirm={() => finish(true)} onClose={() => finish(false)} />);
  });
}
