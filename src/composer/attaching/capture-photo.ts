import { isNativeApp } from '../../platform/app-kind';
import { takeNativePhoto } from '../../platform/browser/camera';
import type { ComposerTools } from '../attachments';
import { describeFile } from './pending-attachments';

/** Takes a photo with the phone's camera app, or else on the app's own screen. */
export async function capturePhoto({ attach, fail, setMode }: ComposerTools): Promise<void> {
  if (!isNativeApp()) {
    setMode('camera');
    return;
  }
  setMode('text');
  try {
    const photo = await takeNativePhoto();
    if (photo) attach([{ ...describeFile(photo), kind: 'photo' }]);
  } catch (error) {
    if (!/cancel/i.test((error as Error | null)?.message ?? '')) fail(error, 'Не удалось открыть камеру');
  }
}
