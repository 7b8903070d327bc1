/**
 * The browser would open a file that is dropped where nobody takes it. This would close the app and lose everything
 * unsent.
 */
export function refuseDroppedFiles(): void {
  window.addEventListener('dragover', refuse);
  window.addEventListener('drop', refuse);
}

function refuse(event: DragEvent): void {
  const isForField = event.target instanceof Element && event.target.closest('input') !== null;
  if (event.defaultPrevented || isForField || !hasFiles(event)) return;
  event.preventDefault();
  if (event.dataTransfer) event.dataTransfer.dropEffect = 'none';
}

export const hasFiles = ({ dataTransfer }: DragEvent): boolean => dataTransfer?.types.includes('Files') ?? false;
