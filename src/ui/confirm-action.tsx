import { createRoot } from 'react-dom/client';
import { ConfirmDialog } from './ConfirmDialog';

let isOpen = false;

/** Asks the user from plain code. While one question is open, every further one is answered "no" at once. */
export function confirmAction(message: string, confirmLabel = 'Продолжить', cancelLabel = 'Отмена'): Promise<boolean> {
  if (typeof document === 'undefined' || isOpen) return Promise.resolve(false);
  isOpen = true;
  const root = createRoot(document.createElement('div'));

  return new Promise((resolve) => {
    let isAnswered = false;
    const finish = (answer: boolean) => {
      if (isAnswered) return;
      isAnswered = true;
      // The dialog is still busy with the press that closed it.
      queueMicrotask(() => {
        root.unmount();
        isOpen = false;
        resolve(answer);
      });
    };
    root.render(
      <ConfirmDialog
        title="Подтвердите действие"
        message={message}
        confirmLabel={confirmLabel}
        cancelLabel={cancelLabel}
        danger={false}
        onConfirm={() => finish(true)}
        onClose={() => finish(false)}
      />,
    );
  });
}
