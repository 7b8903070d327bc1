import type { CameraStatus } from './use-scanner-camera';

/** Stands over the picture; nothing while there is one. */
export function describeCameraStatus(status: CameraStatus, opening: string): string {
  const texts: Record<CameraStatus, string> = {
    starting: opening,
    active: '',
    denied: 'Нет доступа к камере',
    unavailable: 'Камера недоступна',
    stopped: 'Сканирование остановлено',
  };
  return texts[status];
}
