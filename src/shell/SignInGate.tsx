import { useEffect } from 'react';
import { AuthGateScreen } from '../auth/AuthGateScreen';
import { startWhenIdle } from '../core/session-work';
import { isNativeApp } from '../platform/app-kind';

const loadTaps = async () => (await import('../notifications/received/phone-notifications')).watchNotificationTaps;

/** The sign-in screen in place of the main screen. A notification opens an account that the phone still remembers. */
export function SignInGate() {
  useEffect(() => (isNativeApp() ? startWhenIdle(loadTaps, '') : undefined), []);
  return <AuthGateScreen />;
}
