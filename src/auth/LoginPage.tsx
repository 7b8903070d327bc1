import { useEffect } from 'react';
import { AuthGateScreen } from './AuthGateScreen';
import { onLoginComplete } from './auth-api';
import { rememberNextPage } from './next-page';
import { listenForSignInDeepLinks } from './sign-in-links';

/** The page "/login". Its address may name the page to open afterwards: "/login?next=/invite/…". */
export function LoginPage() {
  useEffect(() => {
    rememberNextPage();
    onLoginComplete();
    return listenForSignInDeepLinks();
  }, []);

  return <AuthGateScreen />;
}
