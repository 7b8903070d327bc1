/** Plays the vendor that delivers pushes to browsers. Creates subscriptions and decrypts the pushes for them. */

import { createDecipheriv, createECDH, createPublicKey, type ECDH, hkdfSync, randomBytes, verify } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';

interface VendorSubscription {
  endpoint: string;
  expirationTime: null;
  keys: { p256dh: string; auth: string };
}

interface ReceivedPush {
  endpoint: string;
  /** The public key of the service that has signed the push. */
  signer: string;
  /** How long the vendor should keep the push for an offline device. */
  lifetimeS: number;
  content: { talchatWebPush: string; data: Record<string, string>; notification?: { title?: string; body?: string } };
}

/** The service sends pushes to this vendor only if LOCAL_PUSH is 1. */
export class PushVendor {
  readonly pushes: ReceivedPush[] = [];
  /** The endpoints of browsers that no longer exist. */
  readonly gone = new Set<string>();
  private readonly secrets = new Map<string, { pair: ECDH; auth: Buffer }>();
  private readonly waiting = new Set<() => void>();
  private readonly server = createServer((request, response) => {
    void this.receive(request).then((status) => response.writeHead(status).end());
  });

  static async start(): Promise<PushVendor> {
    const vendor = new PushVendor();
    vendor.server.listen(0, '127.0.0.1');
    await once(vendor.server, 'listening');
    process.env.LOCAL_PUSH = '1';
    return vendor;
  }

  close(): void {
    delete process.env.LOCAL_PUSH;
    this.server.closeAllConnections();
    this.server.close();
  }

  subscribe(): VendorSubscription {
    const { port } = this.server.address() as AddressInfo;
    const endpoint = `http://127.0.0.1:${port}/${randomBytes(12).toString('hex')}`;
    const pair = createECDH('prime256v1');
    const auth = randomBytes(16);
    const keys = { p256dh: pair.generateKeys('base64url'), auth: auth.toString('base64url') };
    this.secrets.set(endpoint, { pair, auth });
    return { endpoint, expirationTime: null, keys };
  }

  /** Waits for the next matching push. Earlier pushes count too, and each one is returned only once. */
  async next(fits: (push: ReceivedPush) => boolean = () => true): Promise<ReceivedPush> {
    for (;;) {
      const index = this.pushes.findIndex(fits);
      const [found] = index < 0 ? [] : this.pushes.splice(index, 1);
      if (found) return found;
      await new Promise<void>((resolve) => this.waiting.add(resolve));
    }
  }

  private async receive(request: IncomingMessage): Promise<number> {
    const endpoint = `http://${request.headers.host}${request.url}`;
    const secret = this.secrets.get(endpoint);
    if (!secret || this.gone.has(endpoint)) return 410;
    const body = Buffer.concat(await request.toArray());
    const signer = readSigner(request.headers.authorization ?? '', new URL(endpoint).origin);
    if (!signer) return 403;
    const content = JSON.parse(decrypt(body, secret.pair, secret.auth));
    this.pushes.push({ endpoint, signer, lifetimeS: Number(request.headers.ttl), content });
    for (const wake of this.waiting) wake();
    this.waiting.clear();
    return 201;
  }
}

/** The public key of the signature. Null if the signature is wrong or for another vendor. */
function readSigner(authorization: string, origin: string): string | null {
  const [, token = '', key = ''] = /^vapid t=([^,]+), ?k=(.+)$/.exec(authorization) ?? [];
  const [head = '', claims = '', signature = ''] = token.split('.');
  const point = Buffer.from(key, 'base64url');
  if (point.length !== 65) return null;
  const [x, y] = [point.subarray(1, 33), point.subarray(33)].map((part) => part.toString('base64url'));
  const publicKey = createPublicKey({ key: { kty: 'EC', crv: 'P-256', x, y }, format: 'jwk' });
  const bytes = Buffer.from(signature, 'base64url');
  const isSigned = verify(
    'sha256',
    Buffer.from(`${head}.${claims}`),
    { key: publicKey, dsaEncoding: 'ieee-p1363' },
    bytes,
  );
  const { aud, exp } = JSON.parse(Buffer.from(claims, 'base64url').toString()) as { aud: string; exp: number };
  return isSigned && aud === origin && exp * 1000 > Date.now() ? key : null;
}

/** Decrypts a body with the encoding "aes128gcm" and a single record. */
function decrypt(body: Buffer, pair: ECDH, auth: Buffer): string {
  const salt = body.subarray(0, 16);
  const keyEnd = 21 + (body[20] ?? 0);
  const senderKey = body.subarray(21, keyEnd);
  const info = Buffer.concat([Buffer.from('WebPush: info\0'), pair.getPublicKey(), senderKey]);
  const shared = Buffer.from(hkdfSync('sha256', pair.computeSecret(senderKey), auth, info, 32));
  const derive = (name: string, length: number) =>
    Buffer.from(hkdfSync('sha256', shared, salt, `Content-Encoding: ${name}\0`, length));
  const decipher = createDecipheriv('aes-128-gcm', derive('aes128gcm', 16), derive('nonce', 12));
  decipher.setAuthTag(body.subarray(-16));
  const padded = Buffer.concat([decipher.update(body.subarray(keyEnd, -16)), decipher.final()]);
  return padded.subarray(0, padded.lastIndexOf(2)).toString();
}
