import { isAndroidApp } from '../app-kind';
import { loadShellPlugins } from './shell';

/** Tells Android whether a video is playing that can be shown in a small window, and the video's size. */
export async function configureNativePictureInPicture(
  hasTarget: boolean,
  width: number,
  height: number,
): Promise<void> {
  if (!isAndroidApp()) return;
  const { ScreenControl } = await loadShellPlugins();
  await ScreenControl.configurePictureInPicture({ hasTarget, width, height });
}
