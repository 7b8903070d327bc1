import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { createPortal } from 'react-dom';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './DropOverlay.module.css';
import { hasFiles } from './refuse-drops';

/**
 * Accepts files that are dropped anywhere on the open chat. The returned element is shown while files are dragged over
 * it.
 */
export function useFileDrop(composer: RefObject<HTMLElement | null>, onFiles: (files: File[]) => void) {
  const [target, setTarget] = useState<Element | null>(null);
  const take = useEffectEvent(onFiles);

  useEffect(() => {
    const pane = composer.current?.closest<HTMLElement>('.main-pane');
    if (!pane) return;
    const handleOver = (event: DragEvent) => {
      if (!hasFiles(event)) return;
      // Otherwise the browser would open the file in place of the app.
      event.preventDefault();
      setTarget(pane);
    };
    const handleLeave = ({ relatedTarget }: DragEvent) => {
      if (!(relatedTarget instanceof Node) || !pane.contains(relatedTarget)) setTarget(null);
    };
    const handleDrop = (event: DragEvent) => {
      setTarget(null);
      if (!hasFiles(event)) return;
      event.preventDefault();
      take(readFiles(event.dataTransfer));
    };
    const controller = new AbortController();
    const { signal } = controller;
    pane.addEventListener('dragover', handleOver, { signal });
    pane.addEventListener('dragleave', handleLeave, { signal });
    pane.addEventListener('drop', handleDrop, { signal });
    return () => controller.abort();
  }, [composer]);

  return (
    target &&
    createPortal(
      <div className={styles.overlay}>
        <TCIcon name="image" size={40} />
        Отпустите, чтобы прикрепить
      </div>,
      target,
    )
  );
}

/** The dropped or pasted files. Folders are left out, although the browser lists them as files. */
export function readFiles(transfer: DataTransfer | null): File[] {
  const items = [...(transfer?.items ?? [])].filter(({ kind }) => kind === 'file');
  return items
    .filter((item) => !item.webkitGetAsEntry?.()?.isDirectory)
    .map((item) => item.getAsFile())
    .filter((file) => file !== null);
}
