/*
 * Lists the audio devices for the current call and switches to the one chosen. The list is a query
 * tied to the microphone track in the call store, repeated by a timer and when the browser reports
 * a change of devices. A choice runs through the shared `action`, which also disables the list
 * while another step is under way.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';
import { IconBtn } from '../ui/controls/IconBtn';
import { useDismissKeys } from '../ui/layers/use-dismiss-keys';
import { useReturningFocus } from '../ui/layers/use-focus-inside';
import { TCIcon } from '../ui/look/TCIcon';
import { callController } from './call-controller';
import { getPlatformCallAudioDevices } from './call-platform';
import { useCallStore } from './call-store';
import type { CallAction } from './use-call-screen';
import styles from './CallDevicePicker.module.css';

/**
 * Catches changes for which no `devicechange` event arrives.
 */
const LOOK_AGAIN_MS = 2000;

/** Lets the user choose a microphone, or on a phone the audio route. */
export function CallDevicePicker({ action, onClose }: { action: CallAction; onClose: () => void }) {
  const picker = useRef<HTMLElement>(null);
  useDismissKeys(onClose);
  useReturningFocus(picker);
  // Selects the track itself, so other changes of the store do not render the picker again.
  const track = useCallStore(({ localStream }) => localStream?.getAudioTracks()[0]);
  // After a failed repeat the query keeps its last data, so the error text and the earlier list
  // can be visible together.
  const { data = [], isLoading, isError } = useCallDevices(track);
  // One device of the kind "route" is enough to word the hint for both microphone and sound.
  const hasRoutes = data.some(({ kind }) => kind === 'route');
  return (
    <section ref={picker} className={styles.picker} aria-label="Выбор микрофона и аудиоустройства">
      <header className={styles.head}>
        <h3>Микрофон и звук</h3>
        <IconBtn icon="close" size={18} title="Закрыть выбор микрофона" onClick={onClose} />
      </header>
      <p>{hasRoutes ? 'Устройство для микрофона и звука разговора' : 'Микрофон для этого звонка'}</p>
      {isLoading && <p>Ищем устройства…</p>}
      {isError && <p>Не удалось получить список устройств. Текущий звук сохранён.</p>}
      {!isLoading && !isError && data.length === 0 && (
        <p>Система не предоставляет выбор микрофона. Используется текущий аудиовыход.</p>
      )}
      <div className={styles.devices}>
        {data.map((device) => (
          <button
            key={`${device.kind}:${device.id}`}
            type="button"
            aria-pressed={device.active}
            disabled={device.active || action.isBusy}
            className={styles.device}
            onClick={async () => {
              // A falsy result leaves the picker open, so the user can try another device.
              if (await action.run(() => callController.selectAudioDevice(device))) onClose();
            }}
          >
            <span>{device.label}</span>
            {device.active && <TCIcon name="check" size={18} />}
          </button>
        ))}
      </div>
    </section>
  );
}

/** The user can connect or remove headphones while the list is open. */
function useCallDevices(track: MediaStreamTrack | undefined) {
  // The track id is part of the key, so a new microphone track starts a list of its own. With
  // `gcTime: 0` a closed picker leaves no old list behind for the next opening.
  const query = useQuery({
    queryKey: ['call-devices', track?.id],
    queryFn: () => getPlatformCallAudioDevices(track),
    refetchInterval: LOOK_AGAIN_MS,
    gcTime: 0,
  });
  // The query object changes between renders, but `refetch` is stable. Depending on it alone keeps
  // the listener from being replaced at each render.
  const { refetch } = query;
  useEffect(() => {
    const look = () => void refetch();
    // `mediaDevices` is missing on pages without a secure context. There the timer alone refreshes
    // the list.
    navigator.mediaDevices?.addEventListener('devicechange', look);
    return () => navigator.mediaDevices?.removeEventListener('devicechange', look);
  }, [refetch]);
  return query;
}
