import type { FastifyRequest } from 'fastify';

/** The address under which people open the app: the page's own, or this service's for the phone shell. */
export function webOriginOf({ headers }: FastifyRequest): string {
  const { origin, host } = headers;
  return origin && /^https?:/.test(origin) ? origin : `http://${host ?? 'localhost'}`;
}
