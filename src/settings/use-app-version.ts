import { useEffect, useState } from 'react';
import { APP_BUILD, APP_VERSION } from '../config';
import { type AppVersionInfo, getAppVersionInfo } from '../platform/browser/app-version';

/** The version of the installed app. Until it is known, the version of the page. */
export function useAppVersion(): AppVersionInfo {
  const [info, setInfo] = useState<AppVersionInfo>({ version: APP_VERSION, build: APP_BUILD });
  useEffect(() => {
    let isMounted = true;
    getAppVersionInfo().then(
      (known) => isMounted && known.version && setInfo(known),
      () => null, // The version of the page stays.
    );
    return () => {
      isMounted = false;
    };
  }, []);
  return info;
}
