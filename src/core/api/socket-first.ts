import { isSocketConnected } from '../connection/socket';
import { socketApiRequest } from './socket-request';

interface SocketFirstRead<T> {
  path: string;
  method?: string;
  body?: Record<string, unknown>;
  /** How long the socket may take before the screen waits for HTTP instead. */
  timeoutMs: number;
  overHttp: () => Promise<unknown>;
  /** Makes the result of either reply, or fails on one that is not what was asked for. */
  read: (reply: unknown) => T;
}

/** Reads over the socket while it is connected, and over HTTP when the socket is slow, fails or answers nonsense. */
export async function readSocketFirst<T>({ overHttp, read, ...request }: SocketFirstRead<T>): Promise<T> {
  if (isSocketConnected()) {
    try {
      return read(await socketApiRequest({ ...request, fallbackToHttp: false }));
    } catch {
      // The same request over HTTP decides.
    }
  }
  return read(await overHttp());
}
