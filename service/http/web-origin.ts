import type { FastifyRequest } from 'fastify';

/** The address where users open the app: the origin of the page, or this service for the phone shell. */
export function webOriginOf({ headers }: FastifyRequest): string {
  const { origin, host } = headers;
  return origin && /^https?:/.test(origin) ? origin : `http://${host ?? 'localhost'}`;
}
