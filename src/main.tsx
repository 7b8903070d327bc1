import { createRoot } from 'react-dom/client';
import { registerFeatures } from './shell/register-features';
import { RootLayout } from './shell/RootLayout';

registerFeatures();
const container = document.getElementById('app');
if (container) createRoot(container).render(<RootLayout />);
