/*
 * Lists the files that wait in one tray and lets the user open or remove them. The list is read
 * from the shared tray store, so a removal there renders this component again. An item reports a
 * right click or a long touch with its position, and the tray shows a single context menu for
 * whichever item was last reported. The menu and the item's own button lead to the same removal,
 * which asks the user first.
 */
import { type MouseEvent, useId, useState } from 'react';
import { COMPOSER_MENU } from '../../core/menu-labels';
import { formatBytes } from '../../core/text/bytes';
import { formatMediaDuration } from '../../core/text/times';
import { spendPress } from '../../core/user-acts';
import { FileNameEllipsis } from '../../message/media/FileNameEllipsis';
import { useLightboxStore } from '../../message/viewer/lightbox-store';
import { hapticImpact } from '../../platform/browser/haptics';
import { cn } from '../../ui/cn';
import { RemoveBtn } from '../../ui/controls/RemoveBtn';
import { useLongPress } from '../../ui/hooks/use-long-press';
import { type IconName, TCIcon } from '../../ui/look/TCIcon';
import { ContextMenu } from '../../ui/menu/ContextMenu';
import { LocalMedia } from './LocalMedia';
import { removePendingAttachment } from './pending-attachments';
import { type PendingAttachment, usePendingAttachments } from './trays';
import styles from './PendingAttachmentsTray.module.css';

const HOLD_MS = 430;

const KIND_LABELS: Record<PendingAttachment['kind'], string> = {
  photo: 'Фото',
  video: 'Видео',
  audio: 'Аудио',
  voice: 'Голос',
  round: 'Кружок',
  file: 'Файл',
};

/** The files that will be sent with the text. Each looks as it will in the chat. */
export function PendingAttachmentsTray({ trayId }: { trayId: string }) {
  const items = usePendingAttachments(trayId);
  // Holds the item itself and not its index, so the menu keeps its file when the list changes
  // under it.
  const [menu, setMenu] = useState<{ item: PendingAttachment; x: number; y: number } | null>(null);
  // Stays below the hooks, because React needs the same hooks in each render, including those with
  // an empty tray.
  if (items.length === 0) return null;
  const remove = (item: PendingAttachment) => void removePendingAttachment(trayId, item.id, titleOf(item));

  // One photo, video or round recording is enough to make the whole tray tall.
  return (
    <ul className={cn(styles.tray, items.some(isVisual) && styles.tall)} aria-label="Вложения">
      {items.map((item) => (
        <Item
          key={item.id}
          item={item}
          onOpen={() => openInViewer(items, item)}
          onMenu={(x, y) => setMenu({ item, x, y })}
          onRemove={() => remove(item)}
        />
      ))}
      {menu && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          title={titleOf(menu.item)}
          subtitle="Вложение перед отправкой"
          customizationScope="composer"
          items={[
            { icon: 'trash', label: COMPOSER_MENU.removeAttachment, danger: true, onClick: () => remove(menu.item) },
          ]}
          onClose={() => setMenu(null)}
        />
      )}
    </ul>
  );
}

interface ItemProps {
  item: PendingAttachment;
  onOpen: () => void;
  onMenu: (x: number, y: number) => void;
  onRemove: () => void;
}

function Item({ item, onOpen, onMenu, onRemove }: ItemProps) {
  const { cancel, handlers } = useLongPress((x, y) => {
    spendPress();
    hapticImpact('medium');
    onMenu(x, y);
  }, HOLD_MS);
  // A touch hold can raise this event as well as the long press. Cancelling the long press keeps
  // onMenu from running twice for one hold.
  const handleContextMenu = (event: MouseEvent) => {
    event.preventDefault();
    cancel();
    onMenu(event.clientX, event.clientY);
  };
  const { kind, name, size } = item;
  // The remove buttons all have the same label. This id ties each one to the title and size of its
  // own file for screen readers.
  const aboutId = useId();
  // Narrower than isVisual: a round recording has a preview but no button. The kinds must match
  // the filter in openInViewer, or the opened item would not be found there.
  const canOpen = kind === 'photo' || kind === 'video';

  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- the close button does the same
    <li
      {...handlers}
      className={cn(styles.item, isVisual(item) && styles.media)}
      onPointerDown={(event) => {
        // Replaces the handler from the spread above, so a mouse or pen does not start a long
        // press. The remove button stops this event from bubbling, so holding that button does not
        // start one either.
        if (event.pointerType === 'touch') handlers.onPointerDown(event);
      }}
      onContextMenu={handleContextMenu}
    >
      {canOpen ? (
        <button type="button" className={styles.preview} aria-label={`Открыть ${name}`} onClick={onOpen}>
          <Preview item={item} />
        </button>
      ) : (
        <span className={cn(styles.preview, kind === 'round' && styles.round)}>
          <Preview item={item} />
        </span>
      )}
      <span id={aboutId} className={styles.about}>
        <b>
          <FileNameEllipsis name={titleOf(item)} />
        </b>
        <span>
          {KIND_LABELS[kind]} · {formatBytes(size)}
        </span>
      </span>
      <RemoveBtn
        className={styles.remove}
        title="Удалить"
        aria-label="Удалить вложение"
        aria-describedby={aboutId}
        onPointerDown={(event) => event.stopPropagation()}
        onClick={onRemove}
      />
    </li>
  );
}

/** A recording gets a title, because its file name means nothing to the user. */
function titleOf({ kind, name, durationSec }: PendingAttachment): string {
  // A missing or zero duration gives the title without a time.
  if (kind === 'voice' || kind === 'round')
    return durationSec ? `Запись ${formatMediaDuration(durationSec)}` : 'Запись';
  return name || 'Вложение';
}

/**
 * Used only for kinds without a visual preview. A kind with no entry, such as "file", gets the
 * "doc" icon.
 */
const FILE_ICONS: Partial<Record<PendingAttachment['kind'], IconName>> = { voice: 'mic', audio: 'mic' };

function Preview({ item }: { item: PendingAttachment }) {
  return isVisual(item) ? <LocalMedia {...item} /> : <TCIcon name={FILE_ICONS[item.kind] ?? 'doc'} size={20} />;
}

const isVisual = ({ kind }: PendingAttachment): boolean => ['photo', 'video', 'round'].includes(kind);

/**
 * The viewer gets only photos and videos, so the index counts within them. For a file, photo A and
 * video B, a click on B passes [A, B] and index 1, although B is at 2 in the tray.
 */
function openInViewer(items: readonly PendingAttachment[], item: PendingAttachment): void {
  const shown = items.filter(({ kind }) => kind === 'photo' || kind === 'video');
  const media = shown.map(({ url, kind, mime, name, size }) => ({ url, kind, mime, name, size }));
  // The search runs in shown, because media holds new objects and indexOf compares by identity.
  useLightboxStore.getState().openMedia(media, shown.indexOf(item));
}
