import { lookup } from 'node:dns';
import { request as httpRequest, type IncomingMessage } from 'node:http';
import { request as httpsRequest } from 'node:https';
import { BlockList, isIP, type LookupFunction } from 'node:net';
import { forbidden } from './api-error.ts';

const MAX_REDIRECTS = 4;

const closed = { ipv4: new BlockList(), ipv6: new BlockList() };
for (const [network, bits] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.168.0.0', 16],
  ['198.18.0.0', 15],
  ['224.0.0.0', 3],
] as const) {
  closed.ipv4.addSubnet(network, bits, 'ipv4');
}
// Of the IPv6 addresses, only the public range 2000::/3 is allowed, without the parts that lead to IPv4 addresses.
for (const [network, bits] of [
  ['::', 3],
  ['4000::', 2],
  ['8000::', 1],
  ['2001::', 32],
  ['2002::', 16],
] as const) {
  closed.ipv6.addSubnet(network, bits, 'ipv6');
}

/** Whether an address belongs to this machine or a private network. */
export function isPrivateAddress(address: string): boolean {
  const family = isIP(address) === 6 ? 'ipv6' : 'ipv4';
  return closed[family].check(address, family);
}

export interface FetchOptions {
  timeoutMs: number;
  headers?: Record<string, string>;
  /** If present, the request uses POST. */
  body?: string | Buffer;
  /** Throws to refuse an address. Also called for redirects. */
  admit?: (url: URL) => void;
}

/**
 * Fetches an address that a user has provided. The host name is resolved only once, and the connection uses exactly the
 * checked address. A second DNS answer can therefore not lead into a private network.
 */
export async function fetchOutside(address: string, options: FetchOptions): Promise<IncomingMessage> {
  let url = new URL(address);
  for (let hop = 0; hop <= MAX_REDIRECTS; hop += 1) {
    checkAddress(url);
    options.admit?.(url);
    const response = await open(url, options);
    const { location } = response.headers;
    if (!location || !response.statusCode || response.statusCode < 300 || response.statusCode >= 400) return response;
    response.destroy();
    url = new URL(location, url);
  }
  throw forbidden('Слишком много перенаправлений');
}

function checkAddress({ protocol, hostname }: URL): void {
  const host = hostname.replace(/^\[|\]$/g, '');
  if (!/^https?:$/.test(protocol) || (isIP(host) && isPrivateAddress(host))) throw forbidden('Этот адрес закрыт');
}

function open(url: URL, { timeoutMs, headers, body }: FetchOptions): Promise<IncomingMessage> {
  const send = url.protocol === 'https:' ? httpsRequest : httpRequest;
  return new Promise((resolve, reject) => {
    const signal = AbortSignal.timeout(timeoutMs);
    const method = body === undefined ? 'GET' : 'POST';
    send(url, { method, headers: { 'Accept-Encoding': 'identity', ...headers }, lookup: publicLookup, signal }, resolve)
      .on('error', reject)
      .end(body);
  });
}

const publicLookup: LookupFunction = (hostname, options, done) => {
  lookup(hostname, { ...options, all: true }, (error, addresses) => {
    if (error) return done(error, '', 0);
    const open = addresses.filter(({ address }) => !isPrivateAddress(address));
    const first = open[0];
    if (!first) return done(forbidden('Этот адрес закрыт'), '', 0);
    if (options.all) return done(null, open);
    done(null, first.address, first.family);
  });
};
