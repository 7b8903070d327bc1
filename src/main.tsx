/*
 * Registers the features, waits for the cleanup after a former user, and only then renders the app
 * into its container.
 */
import { createRoot } from 'react-dom/client';
import { cleanUpAfterFormerUser } from './core/connection/leave-page';
import { registerFeatures } from './shell/register-features';
import { RootLayout } from './shell/RootLayout';

registerFeatures();
const container = document.getElementById('app');
const show = () => container && createRoot(container).render(<RootLayout />);
void cleanUpAfterFormerUser().then(show);
