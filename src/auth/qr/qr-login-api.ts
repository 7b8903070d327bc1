/**
 * Signing a device in by another one. They meet in a request at the service, which one opens and the other completes.
 * Whoever collects the session proves itself with a verifier; when the request is opened, the service gets its hash only.
 */

import { apiFetch } from '../../core/api/api-fetch';
import { getChatWebBase } from '../../core/connection/bases';
import { bytesToBase64 } from '../../platform/base64';
import { asRecord, toText } from '../../core/text/values';
import { storeAuthToken } from '../auth-api';
import { sha256Hex } from '../sha256';
import { describeQrDevice, normalizePairingCode, parseQrLoginPayload, type QrLoginMode } from './pairing-code';

export interface QrLoginRequest {
  requestId: string;
  /** "pending", "authenticated", "consumed" by a new device, "expired" or "denied". */
  status: string;
  /** The name of the device that opened the request. */
  deviceName?: string;
}

/** A request that this device has opened. */
export interface QrLoginSession {
  requestId: string;
  pairingCode: string;
  /** Date text or milliseconds. */
  expiresAt: string | number;
  verifier: string;
  mode: QrLoginMode;
  /** What the QR code holds. */
  qrValue: string;
}

/** Asks to be signed in by another device. */
export const createApprovalQrLogin = () => openRequest('/auth/qr/start', 'approve');

/** Offers another device a session of the signed-in user. */
export const createAuthorizedQrLogin = () => openRequest('/auth/qr/authorized/start', 'login');

/** Whether the other device has decided; the granted session is stored at once. */
export const pollApprovalQrLogin = (requestId: string, verifier: string): Promise<string> =>
  collectSession('/auth/qr/status', { requestId, verifier });

/** Signs in with the QR code of a signed-in device. */
export async function exchangeQrLogin(text: string): Promise<void> {
  const payload = parseQrLoginPayload(text);
  if (!payload?.verifier) throw new Error('Этот QR-код нужно подтвердить на авторизованном устройстве');
  const { requestId, verifier } = payload;
  const status = await collectSession('/auth/qr/status', { requestId, verifier });
  if (status === 'expired') throw new Error('QR-код истёк. Создайте новый');
  if (status === 'denied') throw new Error('QR-код был отозван');
  if (status !== 'authenticated') throw new Error('QR-код уже использован или недействителен');
}

/** Signs in with the code that a signed-in device shows. */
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

/** Refuses another device, or withdraws a code that this one has shown. */
export const cancelQrLogin = (requestId: string) => post('/auth/qr/deny', { requestId });

async function openRequest(path: string, mode: QrLoginMode): Promise<QrLoginSession> {
  const verifier = createVerifier();
  const reply = await post(path, { verifierHash: await sha256Hex(verifier), deviceName: describeQrDevice() });
  const requestId = toText(reply.requestId) ?? '';
  const fields = new URLSearchParams({ v: '2', mode, request: requestId, ...(mode === 'login' && { verifier }) });
  return {
    requestId,
    pairingCode: toText(reply.pairingCode) ?? '',
    expiresAt: typeof reply.expiresAt === 'number' ? reply.expiresAt : String(reply.expiresAt),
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
    deviceName: toText(reply.deviceName) || undefined,
  };
}

const post = async (path: string, body: Record<string, string>): Promise<Record<string, unknown>> =>
  asRecord(await apiFetch(path, { method: 'POST', body: JSON.stringify(body) }));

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
