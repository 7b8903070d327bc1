/*
 * Draws the small notes of a message: id, edit state, size, time, delivery and views. The settings
 * and the edit state come from stores, so the notes can change while `msg` stays the same. The
 * delivery mark is built once and then placed either bare or inside the button that asks for the
 * readers. The short form leaves out the edit note, that button and the views.
 */
import type { ReactNode } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { Message } from '../../core/records/message';
import { useSettingsStore } from '../../core/stores/settings-store';
import { isSwitchOn } from '../../core/stores/switches';
import { normalizeBytes } from '../../core/text/bytes';
import { isNumericId } from '../../core/text/ids';
import { clockTimeLabel, formatTimeDisplay } from '../../core/text/times';
import { isTwelveHourClock } from '../../core/stores/user-clock';
import { cn } from '../../ui/cn';
import { TCIcon } from '../../ui/look/TCIcon';
import { named } from '../../ui/controls/named';
import { useDelayedFlag } from '../../ui/hooks/use-delayed-flag';
import styles from './BubbleMeta.module.css';
import { mediaSizeLabel } from '../media/media-labels';
import { editStateOf, useUnsavedEdits } from '../unsaved-edits';
import { MessageStatusIcon } from './MessageStatusIcon';

/** Most edits are saved sooner. */
const SLOW_MS = 1000;

interface BubbleMetaProps {
  /** The message refers to these notes as its description. */
  id?: string;
  msg: Message;
  /** Shows only size, id, time and delivery, for example beside stickers. */
  isShort: boolean;
  /**
   * Makes the delivery icon show the message as read even when `readReceipts` is off. A failed,
   * pending or scheduled message keeps its own icon.
   */
  forceRead?: boolean;
  onRetry?: (msg: Message) => void;
  onCancel?: (msg: Message) => void;
  /** Missing when the user cannot see the readers of this message. */
  onSeenBy?: (msg: Message) => void;
}

/** The notes beside a message: its time, whether it was edited, and its delivery. */
export function BubbleMeta({ id, msg, isShort, forceRead, onRetry, onCancel, onSeenBy }: BubbleMetaProps) {
  const settings = useMetaSettings();
  const editState = useUnsavedEdits(editStateOf(msg.id));
  // An unsaved edit takes precedence over "изменено". During saving, this note is what
  // `SavingNote` shows at first, so it may be empty for a message that was not edited before.
  const editNote =
    editState === 'unsaved' ? (
      <span className={styles.unsavedEdit}>правка не сохранена</span>
    ) : (
      msg.editedAt && <span>изменено</span>
    );
  const size = messageSizeText(msg);
  // Covers the user's failed and local-only messages. Their time is left out, and the stamp gets a
  // style of its own.
  const isUnsent = msg.from === 'me' && (msg.failed || msg.localOnly);
  // The callbacks are wrapped only when they exist, so the icon receives undefined for a missing
  // one. For messages of others, the mark is false and React draws nothing.
  const mark = msg.from === 'me' && (
    <MessageStatusIcon
      msg={msg}
      readReceipts={settings.readReceipts}
      forceRead={forceRead}
      onRetry={onRetry && (() => onRetry(msg))}
      onCancel={onCancel && (() => onCancel(msg))}
    />
  );
  return (
    <div id={id} className={styles.meta} data-message-meta>
      {settings.showMessageId && isNumericId(msg.id) && <span className={styles.messageId}>#{msg.id}</span>}
      {!isShort && (editState === 'saving' ? <SavingNote id={msg.id}>{editNote}</SavingNote> : editNote)}
      <span className={cn(styles.stamp, isUnsent && styles.unsent)}>
        {size && (
          <span className={styles.size} data-message-file-size>
            {size}
          </span>
        )}
        <span className={styles.time}>
          {!isUnsent && <span>{formatMessageTime(msg, settings.isTwelveHour)}</span>}
          {onSeenBy && !isShort && msg.status === 'read' ? (
            <button
              type="button"
              {...named('Кто прочитал')}
              className={styles.seenByBtn}
              onClick={(event) => {
                // Asking for the readers must not also count as a press on the message.
                event.stopPropagation();
                onSeenBy(msg);
              }}
            >
              {mark}
            </button>
          ) : (
            mark
          )}
        </span>
      </span>
      {!isShort && msg.views !== undefined && (
        <span className={styles.views}>
          <TCIcon name="eye" size={12} label="Просмотры" />
          <span>{msg.views.toLocaleString('ru-RU')}</span>
        </span>
      )}
    </div>
  );
}

/**
 * Keeps showing the former note until the delayed flag for this message comes on, so that a quick
 * save does not make the text flicker.
 */
function SavingNote({ id, children }: { id: string; children: ReactNode }) {
  return useDelayedFlag(id, SLOW_MS) ? <span>сохраняется…</span> : children;
}

/**
 * The selector builds a new object on each call. Without the shallow comparison, it would look
 * changed every time, although the three values are the same.
 */
const useMetaSettings = () =>
  useSettingsStore(
    useShallow((state) => ({
      isTwelveHour: isTwelveHourClock(state),
      readReceipts: isSwitchOn('readReceipts', state),
      showMessageId: isSwitchOn('showMessageId', state),
    })),
  );

/** The time of a message, in the 12-hour or 24-hour format that the user has chosen. */
export function formatMessageTime({ time, rawTime }: Pick<Message, 'time' | 'rawTime'>, isTwelveHour: boolean): string {
  // The label was made when the message arrived, perhaps in another time zone.
  return formatTimeDisplay(clockTimeLabel(rawTime) || time, isTwelveHour);
}

/**
 * Adds up all attachments: normalized sizes of 1000 and 500 bytes give one label for 1500. Only
 * when the sum yields no label is `file.size` used, and it is shown as it stands.
 */
function messageSizeText({ attachments = [], file }: Message): string {
  const bytes = attachments.reduce((sum, { size }) => sum + normalizeBytes(size), 0);
  return mediaSizeLabel(bytes) || file?.size || '';
}
