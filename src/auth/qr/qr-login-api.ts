/**
 * Signs in a device with the help of another one. One device creates a request at the service, the other one completes
 * it. The device that receives the session must send a verifier; the service knows only the hash of it from the start.
 */

import { apiFetch, type ApiFetchOptions } from '../../core/api/api-fetch';
import { toOwnTime } from '../../core/api/service-clock';
import { getChatWebBase } from '../../core/connection/bases';
import { bytesToBase64 } from '../../platform/browser/base64';
import { readDeviceName } from '../../core/text/shown-name';
import { asRecord, toText } from '../../core/text/values';
import { storeAuthToken } from '../auth-api';
import { sha256Hex } from '../sha256';
import { describeQrDevice, normalizePairingCode, parseQrLoginPayload, type QrLoginMode } from './pairing-code';

export interface QrLoginRequest {
  requestId: string;
  /** "pending", "authenticated", "consumed" by a new device, "expired" or "denied". */
  status: string;
  /** What the device that created the request calls itself. */
  deviceName?: string;
}

/** A request that this device has created. */
export interface QrLoginSession {
  requestId: string;
  pairingCode: string;
  /** By the clock of this device. */
  expiresAt: number;
  verifier: string;
  mode: QrLoginMode;
  /** The content of the QR code. */
  qrValue: string;
}

/** Creates a request to sign in on this device. */
export const createApprovalQrLogin = () => openRequest('/auth/qr/start', 'approve');

/** Creates a code that signs another device in as this user. */
export const createAuthorizedQrLogin = () => openRequest('/auth/qr/authorized/start', 'login');

/** Returns the other device's decision. A granted session is stored at once. */
export const pollApprovalQrLogin = (requestId: string, verifier: string): Promise<string> =>
  collectSession('/auth/qr/status', { requestId, verifier });

/** Signs in with the scanned QR code of a signed-in device. */
export async function exchangeQrLogin(text: string): Promise<void> {
  const payload = parseQrLoginPayload(text);
  if (!payload?.verifier) throw new Error('Этот QR-код нужно подтвердить на авторизованном устройстве');
  const { requestId, verifier } = payload;
  const status = await collectSession('/auth/qr/status', { requestId, verifier });
  if (status === 'expired') throw new Error('QR-код истёк. Создайте новый');
  if (status === 'denied') throw new Error('QR-код был отозван');
  if (status !== 'authenticated') throw new Error('QR-код уже использован или недействителен');
}

/** Signs in with the typed code of a signed-in device. */
export async function exchangeQrLoginCode(code: string): Promise<void> {
  const status = await collectSession('/auth/qr/exchange-code', { pairingCode: requirePairingCode(code) });
  if (status === 'expired') throw new Error('Код истёк. Создайте новый');
  if (status !== 'authenticated') throw new Error('Код уже использован или недействителен');
}

export const getQrLoginRequest = (requestId: string): Promise<QrLoginRequest> =>
  readRequest(`/auth/qr/requests/${encodeURIComponent(requestId)}`);

export const getQrLoginRequestByCode = async (code: string): Promise<QrLoginRequest> =>
  readRequest(`/auth/qr/code/${encodeURIComponent(requirePairingCode(code))}`);

export const approveQrLogin = (requestId: string) => post('/auth/qr/approve', { requestId });

/** Refuses another device, or cancels a code of this device, also while the page closes. */
export const cancelQrLogin = (requestId: string) => post('/auth/qr/deny', { requestId }, { keepalive: true });

async function openRequest(path: string, mode: QrLoginMode): Promise<QrLoginSession> {
  const verifier = createVerifier();
  const reply = await post(path, { verifierHash: await sha256Hex(verifier), deviceName: describeQrDevice() });
  const requestId = toText(reply.requestId) ?? '';
  const fields = new URLSearchParams({ v: '2', mode, request: requestId, ...(mode === 'login' && { verifier }) });
  return {
    requestId,
    pairingCode: toText(reply.pairingCode) ?? '',
    expiresAt: toOwnTime(typeof reply.expiresAt === 'number' ? reply.expiresAt : String(reply.expiresAt)),
    verifier,
    mode,
    qrValue: `${getChatWebBase()}/qr-login#${fields}`,
  };
}

async function collectSession(path: string, proof: Record<string, string>): Promise<string> {
  const { status, token } = await post(path, { ...proof, deviceName: describeQrDevice() });
  if (status === 'authenticated' && typeof token === 'string' && token) await storeAuthToken(token);
  return String(status);
}

async function readRequest(path: string): Promise<QrLoginRequest> {
  const reply = asRecord(await apiFetch(path));
  return {
    requestId: toText(reply.requestId) ?? '',
    status: String(reply.status),
    deviceName: readDeviceName(reply.deviceName) || undefined,
  };
}

const post = async (path: string, body: Record<string, string>, options?: ApiFetchOptions) =>
  asRecord(await apiFetch(path, { ...options, method: 'POST', body: JSON.stringify(body) }));

function requirePairingCode(text: string): string {
  const code = normalizePairingCode(text);
  if (!code) throw new Error('Некорректный код входа');
  return code;
}

const createVerifier = (): string =>
  bytesToBase64(crypto.getRandomValues(new Uint8Array(32)))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '');
