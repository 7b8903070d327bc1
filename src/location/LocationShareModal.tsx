/*
 * Finds the user's position, shows it on a map and hands it to `onShare`, either as one point or
 * as the start of live sharing. `useOwnPoint` reads the position when the dialog opens and again
 * on request, while the dialog keeps the choice of mode and duration. Locating and sending share
 * one error text, so starting either clears the message of the other. The dialog does not close
 * itself after sending; `onShare` does that.
 */
import { useEffect, useId, useRef, useState } from 'react';
import { getCurrentLocation, type LocationFix } from '../platform/browser/geolocation';
import { Btn } from '../ui/controls/Btn';
import { Checkbox } from '../ui/controls/Checkbox';
import { IconBtn } from '../ui/controls/IconBtn';
import { AttachmentScreen } from '../ui/layers/AttachmentScreen';
import { TCIcon } from '../ui/look/TCIcon';
import styles from './LocationShareModal.module.css';
import { formatPoint } from './MapStandIn';
import { YandexLocationMap } from './YandexLocationMap';

interface LocationShareModalProps {
  onClose: () => void;
  onBack: () => void;
  /**
   * Sends the point or starts sharing the live position, and closes the dialog. After a failure, the dialog keeps its
   * state.
   */
  onShare: (point: LocationFix, isLive: boolean, minutes: number) => Promise<void>;
  /** Whether a live position can be shared in this chat. */
  allowLive?: boolean;
}

/** How long others can follow the position. 0 means until the user stops it. */
const DURATIONS: readonly { label: string; minutes: number }[] = [
  { label: '15 мин', minutes: 15 },
  { label: '1 час', minutes: 60 },
  { label: '8 часов', minutes: 480 },
  { label: 'Пока не выключу', minutes: 0 },
];

/** Shows the user's position. The user can share this point once, or a live position. */
export function LocationShareModal({ onClose, onBack, onShare, allowLive = false }: LocationShareModalProps) {
  // `point` may be present together with `error`: a failed refresh leaves the last point usable,
  // and the error is then drawn over the map.
  const { point, isLocating, error, setError, locate } = useOwnPoint();
  const [isLiveChosen, setLiveChosen] = useState(false);
  // Starts with the option without a time limit. The value is passed to `onShare` for a single
  // point too, where `isLive` is false.
  const [minutes, setMinutes] = useState(0);
  const [isSending, setSending] = useState(false);
  // A ref changes at once, while `isSending` changes with the next render. Two quick presses could
  // both see the old state, and the position would be sent twice.
  const isInFlight = useRef(false);
  const checkboxId = useId();
  // Both conditions are needed: if `allowLive` turns false after the box was ticked, the dialog
  // falls back to sending one point.
  const isLive = allowLive && isLiveChosen;

  const handleShare = async () => {
    if (!point || isInFlight.current) return;
    isInFlight.current = true;
    setSending(true);
    setError('');
    try {
      await onShare(point, isLive, minutes);
    } catch {
      // `isLive` is the value from the moment of the press, so the text fits what was attempted.
      // The point and the choices stay for another try.
      setError(isLive ? NOT_STARTED : NOT_SENT);
    } finally {
      // Released after success as well as failure; otherwise a dialog that stays open could not
      // send again.
      isInFlight.current = false;
      setSending(false);
    }
  };

  return (
    <AttachmentScreen
      title={isLive ? 'Онлайн-геолокация' : 'Место'}
      keepsTexts
      onBack={onBack}
      onClose={onClose}
      footer={
        <Btn className={styles.share} disabled={!point || isLocating || isSending} onClick={() => void handleShare()}>
          <span>
            <span>{isSending ? 'Отправляем…' : shareLabel(isLive)}</span>
            {point && <small>{describePoint(point)}</small>}
          </span>
        </Btn>
      }
    >
      <p className={styles.lead}>
        {isLive
          ? 'Координаты обновляются автоматически.'
          : 'Отправится одна точка. Она не изменится, когда вы переместитесь.'}
      </p>
      <div className={styles.ground}>
        {point ? (
          <YandexLocationMap
            lat={point.lat}
            lng={point.lng}
            title="Ваше местоположение на Яндекс Картах"
            look={isLive ? 'live' : 'still'}
          />
        ) : (
          <div className={styles.nowhere}>
            <TCIcon name="map" size={32} />
            {isLocating ? <p>Определяем местоположение…</p> : <p role="alert">{error}</p>}
          </div>
        )}
        <div className={styles.over}>
          {allowLive && (
            <div className={styles.live}>
              <label htmlFor={checkboxId}>
                <Checkbox id={checkboxId} checked={isLiveChosen} disabled={isSending} onChange={setLiveChosen} />
                Онлайн-геолокация
              </label>
              {isLive && <Durations chosen={minutes} isDisabled={isSending} onChoose={setMinutes} />}
            </div>
          )}
          {point && error && (
            <p role="alert" className={styles.error}>
              {error}
            </p>
          )}
        </div>
        <IconBtn
          icon="map"
          title="Обновить местоположение"
          className={styles.locate}
          disabled={isLocating || isSending}
          onClick={locate}
        />
      </div>
    </AttachmentScreen>
  );
}

const NOT_STARTED = 'Не удалось начать передачу геолокации. Проверьте разрешения и повторите.';
const NOT_SENT = 'Не удалось отправить геолокацию. Попробуйте ещё раз.';
const NOT_FOUND = 'Не удалось определить местоположение. Проверьте доступ к геолокации и повторите.';

const shareLabel = (isLive: boolean) => (isLive ? 'Начать передачу геопозиции' : 'Отправить текущую точку');

/**
 * The accuracy is rounded to whole metres: 12.4 adds " · ±12 м" after the coordinates. It is left
 * out only when undefined, so 0 is still shown.
 */
const describePoint = ({ lat, lng, accuracy }: LocationFix): string =>
  formatPoint(lat, lng) + (accuracy === undefined ? '' : ` · ±${Math.round(accuracy)} м`);

interface DurationsProps {
  chosen: number;
  isDisabled: boolean;
  onChoose: (minutes: number) => void;
}

/**
 * `minutes` serves as the key and as the mark of the pressed button, so the values in `DURATIONS`
 * must differ from one another.
 */
const Durations = ({ chosen, isDisabled, onChoose }: DurationsProps) => (
  <div role="group" aria-label="Срок передачи" className={styles.durations}>
    {DURATIONS.map(({ label, minutes }) => (
      <button
        key={minutes}
        type="button"
        aria-pressed={minutes === chosen}
        disabled={isDisabled}
        onClick={() => onChoose(minutes)}
      >
        {label}
      </button>
    ))}
  </div>
);

/**
 * Allows a cached position up to one second old, so that a refresh gives a current point, and
 * limits the wait to 12 seconds.
 */
const FRESH = { maximumAgeMs: 1000, timeoutMs: 12_000 };

/** The user's position. It is read at once, and again by `locate`. When a new attempt fails, the last point stays. */
function useOwnPoint() {
  const [point, setPoint] = useState<LocationFix | null>(null);
  // Starts as true because the effect requests a position right after the first render; otherwise
  // an empty error would flash first.
  const [isLocating, setLocating] = useState(true);
  const [error, setError] = useState('');
  // Its value is not shown. Raising it is what makes the effect run again.
  const [tries, setTries] = useState(0);

  useEffect(() => {
    // Belongs to one run of the effect. After a newer attempt or after closing, the late answer of
    // this run is ignored, including its `finally`, which would otherwise end the loading state of
    // the newer attempt.
    let isOutdated = false;
    getCurrentLocation(FRESH)
      .then((fix) => !isOutdated && setPoint(fix))
      .catch(() => !isOutdated && setError(NOT_FOUND))
      .finally(() => !isOutdated && setLocating(false));
    return () => {
      isOutdated = true;
    };
  }, [tries]);

  // Leaves `point` alone, so the map stays visible during the new attempt. The loading state is
  // set here because the effect itself only ends it.
  const locate = () => {
    setLocating(true);
    setError('');
    setTries((count) => count + 1);
  };
  // `setError` is handed out so that the dialog can show sending failures in the same place.
  return { point, isLocating, error, setError, locate };
}
