import { useEffect, useEffectEvent, useState } from 'react';
import { isAndroidApp } from '../../platform/app-kind';
import { setNativeImmersiveMode } from '../../platform/browser/screen-mode';

/** iPhones have no full screen for web pages. */
export const hasFullScreen = (): boolean => isAndroidApp() || document.fullscreenEnabled;

/** Lets the user switch to full screen. Full screen ends with the component. */
export function useFullScreen(): { isFullScreen: boolean; toggleFullScreen: () => void } {
  const [isFullScreen, setIsFullScreen] = useState(() => document.fullscreenElement !== null);

  useEffect(() => {
    const handleChange = () => setIsFullScreen(document.fullscreenElement !== null);
    document.addEventListener('fullscreenchange', handleChange);
    return () => document.removeEventListener('fullscreenchange', handleChange);
  }, []);

  const leave = useEffectEvent(() => {
    if (isAndroidApp()) void setNativeImmersiveMode(false).catch(ignoreRefusal);
    else if (document.fullscreenElement) void document.exitFullscreen().catch(ignoreRefusal);
  });
  useEffect(() => () => leave(), []);

  const toggleFullScreen = () => {
    if (isAndroidApp()) {
      void setNativeImmersiveMode(!isFullScreen).then(({ enabled }) => setIsFullScreen(enabled), ignoreRefusal);
    } else if (document.fullscreenElement) void document.exitFullscreen().catch(ignoreRefusal);
    else void document.documentElement.requestFullscreen().catch(ignoreRefusal);
  };
  return { isFullScreen, toggleFullScreen };
}

/** The user sees that nothing has changed, so no notice is needed. */
const ignoreRefusal = () => undefined;
