/*
 * Offers two sources, gallery and file manager, in a modal sheet and reports the choice as a list
 * of kinds. It opens no picker itself: the owner does this in onPick. The cancel button and a
 * press outside close the sheet without a choice.
 */
import { useRef } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { useFocusInside } from '../../ui/layers/use-focus-inside';
import { useOutsidePress } from '../../ui/layers/use-outside-press';
import { IconTile } from '../../ui/look/IconTile';
import { useSecondPressShield } from '../../ui/second-press';
import type { PickKind } from '../../upload/pick-attachments';
import styles from './SourceSheet.module.css';

interface SourceSheetProps {
  onPick: (kinds: readonly PickKind[]) => void;
  onClose: () => void;
}

/** Chooses the source of files that are sent unchanged. This includes pictures. */
export function SourceSheet({ onPick, onClose }: SourceSheetProps) {
  const sheet = useRef<HTMLDivElement>(null);
  const outside = useOutsidePress(onClose);
  useFocusInside(sheet);
  useSecondPressShield();
  // The sheet is closed first, then the picker is requested. Both calls stay synchronous within
  // the click, because browsers open a file dialog only in response to a user's act; an await
  // between them could lose that.
  const pick = (kinds: readonly PickKind[]) => {
    onClose();
    onPick(kinds);
  };

  return (
    <div className={styles.ground} role="presentation" {...outside}>
      <div
        ref={sheet}
        role="dialog"
        aria-modal="true"
        aria-label="Отправка файлов"
        tabIndex={-1}
        className={styles.sheet}
      >
        <h3>Отправка файлов</h3>
        <button type="button" className={styles.source} onClick={() => pick(['image', 'video'])}>
          <IconTile icon="image" />
          Из галереи
        </button>
        <button type="button" className={styles.source} onClick={() => pick(['any'])}>
          <IconTile icon="folder" tone="purple" />
          Открыть файловый менеджер
        </button>
        <Btn variant="secondary" onClick={onClose}>
          Отменить
        </Btn>
      </div>
    </div>
  );
}
