/** The two forms in which devices hand a sign-in to each other: a short code to type, and an address in a QR code. */

const ALPHABET = 'A-HJ-NP-Z2-9';
const PAIRING_CODE = new RegExp(`^[${ALPHABET}]{10}$`);
const REQUEST_ID = /^[\w-]{32,64}$/;
const VERIFIER = /^[\w-]{43,128}$/;

/** Who has opened the request: the device that wants to sign in, or one that lets another in. */
export type QrLoginMode = 'approve' | 'login';

export interface QrLoginPayload {
  mode: QrLoginMode;
  requestId: string;
  /** Whoever shows it is signed in; only codes of the mode "login" carry it. */
  verifier?: string;
}

/** A typed code as the service knows it; null for every other text. */
export function normalizePairingCode(text: string): string | null {
  // Signs of an address: dropping them could turn one into a code.
  if (/[:/?#=&.]/.test(text)) return null;
  const code = text.toUpperCase().replace(/[\s-]/g, '');
  return PAIRING_CODE.test(code) ? code : null;
}

/** "ABCD-EFGH-JK" */
export function formatPairingCode(code = ''): string {
  const signs = code
    .toUpperCase()
    .replace(/[^A-Z2-9]/g, '')
    .slice(0, 10);
  return [signs.slice(0, 4), signs.slice(4, 8), signs.slice(8)].filter(Boolean).join('-');
}

/** Reads the address in a QR code; null when it is none of ours. */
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

/** How this device names itself to the other one: "Windows · Chrome/126.0". */
export function describeQrDevice(): string {
  if (typeof navigator === 'undefined') return 'Новое устройство';
  const { userAgent, platform } = navigator;
  const system = SYSTEMS.exec(userAgent)?.[0] ?? (platform || 'Устройство');
  const browser = BROWSERS.exec(userAgent)?.[0];
  return [system, browser].filter(Boolean).join(' · ').slice(0, 160);
}
