/*
 * Draws a location message as a card with a heading, a map, text lines and buttons. `useLiveCard`
 * reduces the message to one of four states, and that state selects the title, the look of the dot
 * and map, and the lines shown. The sender of a running live position also gets a stop button,
 * which asks the service first and then applies the ended state to the message. Texts from the
 * sender are cut before they are drawn.
 */
import { type SyntheticEvent, useRef, useState } from 'react';
import type { LocationInfo, Message } from '../core/records/message';
import { momentFormat } from '../core/stores/date-formats';
import { cn } from '../ui/cn';
import { TCIcon } from '../ui/look/TCIcon';
import { shielded } from '../ui/second-press';
import { stopLiveLocation } from './live-location';
import { applyLiveLocationUpdate } from './live-location-updates';
import styles from './LocationMessage.module.css';
import { openMapAt } from './map-links';
import { formatPoint, type PointLook } from './MapStandIn';
import { type CardState, useLiveCard } from './use-live-card';
import { YandexLocationMap } from './YandexLocationMap';

interface LocationMessageProps {
  /** A message with a location. */
  msg: Message;
  /**
   * Without it, the stop button is not shown, since stopping needs the chat.
   */
  chatId?: string;
  /** Called with every new point that the card has requested. */
  onLocationUpdate?: (location: Partial<LocationInfo>) => void;
}

/**
 * 'place' is excluded from the type because a place shows its own title or a general word.
 */
const TITLES: Readonly<Record<Exclude<CardState, 'place'>, string>> = {
  live: 'Геолокация онлайн',
  stale: 'Нет свежих данных',
  ended: 'Передача завершена',
};
/**
 * A stale and an ended position look the same on the map; the title and the lines tell them apart.
 */
const LOOKS: Readonly<Record<CardState, PointLook>> = { place: 'still', live: 'live', stale: 'off', ended: 'off' };

/** The sender decides about the length. Texts of many thousand letters would block the page. */
const MAX_LINE = 1000;

/** A place, or the live position of a person. */
export function LocationMessage({ msg, chatId, onLocationUpdate }: LocationMessageProps) {
  const card = useRef<HTMLDivElement>(null);
  const state = useLiveCard({ msg, chatId, card, onLocationUpdate });
  const { lat, lng, title, accuracy } = msg.location ?? NOWHERE;
  // A stale position still counts as running: sharing has not ended, so its sender must still be
  // able to stop it.
  const isRunning = state === 'live' || state === 'stale';
  return (
    <div ref={card} className={styles.card}>
      <header className={styles.head}>
        <i className={cn(styles.dot, styles[LOOKS[state]])} />
        <b>{state === 'place' ? title?.slice(0, MAX_LINE) || 'Геопозиция' : TITLES[state]}</b>
        {accuracy !== undefined && <span>±{Math.round(accuracy)} м</span>}
      </header>
      {/* oxlint-disable-next-line jsx-a11y/no-static-element-interactions, jsx-a11y/click-events-have-key-events */}
      <div className={styles.map} data-message-action onClick={keepFromRow} onDoubleClick={keepFromRow}>
        <YandexLocationMap lat={lat} lng={lng} look={LOOKS[state]} />
      </div>
      <CardLines msg={msg} state={state} />
      <div className={styles.actions}>
        <button type="button" className={styles.open} onClick={() => void openMapAt(lat, lng, title ?? '')}>
          <TCIcon name="map" size={16} /> Яндекс Карты
        </button>
        {isRunning && msg.from === 'me' && chatId && <StopButton msg={msg} chatId={chatId} />}
      </div>
    </div>
  );
}

/**
 * Stands in for a missing location so that the card can be drawn. The coordinates are then shown
 * as 0, 0.
 */
const NOWHERE: LocationInfo = { lat: 0, lng: 0 };

function CardLines({ msg: { location = NOWHERE, rawTime }, state }: { msg: Message; state: CardState }) {
  const { lat, lng, address, indefinite, expiresAt } = location;
  // Until a position has an update time of its own, the time of the message is used.
  const updatedAt = location.updatedAt ?? rawTime;
  return (
    <div className={styles.lines} data-selectable-text>
      {/* A live position that was forwarded is a place, but an old one. */}
      {(state !== 'place' || location.updatedAt) && (
        <p>Последнее обновление: {updatedAt ? <Moment time={updatedAt} /> : 'дата неизвестна'}</p>
      )}
      {state === 'stale' && <p>Последняя известная позиция. Устройство пока не передаёт новые координаты.</p>}
      {state === 'place' && address && <p>{address.slice(0, MAX_LINE)}</p>}
      <p>{formatPoint(lat, lng)}</p>
      {(state === 'live' || state === 'stale') && !indefinite && expiresAt && (
        <p>
          Передача до <Moment time={expiresAt} />
        </p>
      )}
    </div>
  );
}

/**
 * Created once for the module and shared by the cards, not built anew for every moment shown.
 */
const moments = momentFormat({
  day: '2-digit',
  month: '2-digit',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  second: '2-digit',
});

/**
 * A text that cannot be parsed gives a date whose time is NaN. It is caught here and shown as an
 * unknown date, so it does not reach the formatter.
 */
function Moment({ time }: { time: string }) {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? 'дата неизвестна' : <time dateTime={time}>{moments.format(date)}</time>;
}

/** Ends the user's own live position. */
function StopButton({ msg, chatId }: { msg: Message; chatId: string }) {
  const [isStopping, setStopping] = useState(false);
  const [hasFailed, setFailed] = useState(false);

  // A new attempt clears the old failure first. `finally` enables the button again after both
  // outcomes.
  const handleStop = async () => {
    setFailed(false);
    setStopping(true);
    try {
      await stopLiveLocation(chatId, msg.location?.shareId ?? '');
      const stoppedAt = new Date().toISOString();
      // Runs only after the service has confirmed the stop. The other location fields are copied,
      // so the last position stays on the card; `live` and `stoppedAt` record the end.
      applyLiveLocationUpdate(chatId, msg.id, { ...msg.location, live: false, stoppedAt });
    } catch {
      // No update has been applied if the request failed, so the card still counts as running and
      // the button remains for another try.
      setFailed(true);
    } finally {
      setStopping(false);
    }
  };

  return (
    <>
      <button
        type="button"
        data-guarded
        className={styles.stop}
        disabled={isStopping}
        onClick={shielded(() => void handleStop())}
      >
        {isStopping ? 'Завершаем…' : 'Остановить'}
      </button>
      {hasFailed && (
        <p role="alert" className={styles.failure}>
          Не удалось подтвердить завершение передачи. Повторите при подключении к сети.
        </p>
      )}
    </>
  );
}

/**
 * Keeps clicks and double clicks on the map from reaching React handlers of the elements around
 * the card.
 */
const keepFromRow = (event: SyntheticEvent) => event.stopPropagation();
