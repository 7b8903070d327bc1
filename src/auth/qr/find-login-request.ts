import { normalizePairingCode, parseQrLoginPayload } from './pairing-code';
import { getQrLoginRequest, getQrLoginRequestByCode, type QrLoginRequest } from './qr-login-api';

/** Finds the request for a scanned or typed code of a new device. Fails with a text for the user. */
export async function findLoginRequest(text: string): Promise<QrLoginRequest> {
  const payload = parseQrLoginPayload(text);
  if (payload?.mode === 'login') throw new Error('Этот QR-код предназначен для нового устройства');
  if (!payload && !normalizePairingCode(text)) throw new Error('Это не QR-код или код входа Таво.Чат');
  return requirePending(await (payload ? getQrLoginRequest(payload.requestId) : getQrLoginRequestByCode(text)));
}

export function requirePending(request: QrLoginRequest): QrLoginRequest {
  if (request.status !== 'pending') throw new Error('Код уже использован или истёк');
  return request;
}
