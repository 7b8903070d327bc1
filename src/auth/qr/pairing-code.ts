/** The two forms of a sign-in code: a short text for typing, and an address in a QR code. */

const ALPHABET = 'A-HJ-NP-Z2-9';
const PAIRING_CODE = new RegExp(`^[${ALPHABET}]{10}$`);
const REQUEST_ID = /^[\w-]{32,64}$/;
const VERIFIER = /^[\w-]{43,128}$/;

/** Which device has created the request: "approve" for a new device, "login" for a signed-in one. */
export type QrLoginMode = 'approve' | 'login';

interface QrLoginPayload {
  mode: QrLoginMode;
  requestId: string;
  /** Proves that the code comes from a signed-in device. Only codes with the mode "login" contain it. */
  verifier?: string;
}

/** Normalizes a typed code. Null if the text is no code. */
export function normalizePairingCode(text: string): string | null {
  // These characters belong to addresses. Removing them could turn an address into a code.
  if (/[:/?#=&.]/.test(text)) return null;
  const code = text.toUpperCase().replace(/[\s-]/g, '');
  return PAIRING_CODE.test(code) ? code : null;
}

/** Returns "ABCD-EFGH-JK". */
export function formatPairingCode(code = ''): string {
  const signs = code
    .toUpperCase()
    .replace(/[^A-Z2-9]/g, '')
    .slice(0, 10);
  return [signs.slice(0, 4), signs.slice(4, 8), signs.slice(8)].filter(Boolean).join('-');
}

/** Reads the address in a QR code. Null if it is not an address of this app. */
export function parseQrLoginPayload(text: string): QrLoginPayload | null {
  const address = text.trim();
  if (!URL.canParse(address)) return null;
  const url = new URL(address);
  if (url.pathname.replace(/\/+$/, '') !== '/qr-login') return null;

  const fragment = new URLSearchParams(url.hash.slice(1));
  const fields = fragment.get('request') ? fragment : url.searchParams;
  const verifier = fields.get('verifier') || undefined;
  const requestId = fields.get('request') ?? '';
  const version = fields.get('v') ?? '2';
  const mode = fields.get('mode') ?? 'approve';
  if (version !== '2' || (mode !== 'approve' && mode !== 'login') || !REQUEST_ID.test(requestId)) return null;

  if (mode === 'approve' && !verifier) return { mode, requestId };
  return verifier && VERIFIER.test(verifier) ? { mode: 'login', requestId, verifier } : null;
}

const SYSTEMS = /Android|iPhone|iPad|Windows|Mac OS|Linux/i;
const BROWSERS = /(?:Chrome|CriOS|Firefox|FxiOS|Safari|EdgA?|OPR)[ /][\d.]+/i;

/** The name of this device for the other one: "Windows · Chrome/126.0". */
export function describeQrDevice(): string {
  const { userAgent, platform } = navigator;
  const system = SYSTEMS.exec(userAgent)?.[0] ?? (platform || 'Устройство');
  const browser = BROWSERS.exec(userAgent)?.[0];
  return [system, browser].filter(Boolean).join(' · ').slice(0, 160);
}
