/** Runs in the page. Shows a part of the sign-in that signed-in users can open. */

import { createRoot } from 'react-dom/client';
import { QrLoginModal } from '../../../src/auth/qr/QrLoginModal';
import { QrScannerSheet } from '../../../src/auth/scanner/QrScannerSheet';
import '../../../src/ui/tokens.css';
import '../../../src/ui/base.css';

const PARTS = { QrLoginModal, QrScannerSheet };

export function show(name: keyof typeof PARTS, theme = 'light'): void {
  Object.assign(document.documentElement.dataset, { theme, themePreset: 'system' });
  const Part = PARTS[name];
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(<Part onClose={() => root.unmount()} />);
}
