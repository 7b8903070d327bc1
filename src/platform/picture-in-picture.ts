import { isAndroidApp } from './app-kind';
import { loadShellPlugins } from './shell';

/** Tells Android whether a video plays that a picture-in-picture window could show, and its size. */
export async function configureNativePictureInPicture(
  hasTarget: boolean,
  width: number,
  height: number,
): Promise<void> {
  if (!isAndroidApp()) return;
  const { ScreenControl } = await loadShellPlugins();
  await ScreenControl.configurePictureInPicture({ hasTarget, width, height });
}
