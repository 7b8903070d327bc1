import { CANVAS_IS_HIDDEN } from '../../platform/browser/canvas';
import type { CameraStatus } from './use-scanner-camera';

/** The text over the picture. Empty while the camera is running. */
export function describeCameraStatus(status: CameraStatus, opening: string): string {
  const texts: Record<CameraStatus, string> = {
    starting: opening,
    active: '',
    denied: 'Нет доступа к камере',
    unavailable: 'Камера недоступна',
    unreadable: CANVAS_IS_HIDDEN,
    stopped: 'Сканирование остановлено',
  };
  return texts[status];
}
