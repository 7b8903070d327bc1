import { isSocketConnected } from '../connection/socket';
import { socketApiRequest } from './socket-request';

interface SocketFirstRead<T> {
  path: string;
  method?: string;
  body?: Record<string, unknown>;
  /** The time limit for the socket. After it, the request is repeated over HTTP. */
  timeoutMs: number;
  overHttp: () => Promise<unknown>;
  /** Converts the reply to the result. Fails if the reply is not what was requested. */
  read: (reply: unknown) => T;
}

/** Reads over the socket if it is connected. If the socket is slow, fails or sends a wrong reply, reads over HTTP. */
export async function readSocketFirst<T>({ overHttp, read, ...request }: SocketFirstRead<T>): Promise<T> {
  if (isSocketConnected()) {
    try {
      return read(await socketApiRequest({ ...request, fallbackToHttp: false }));
    } catch {
      // The request is repeated over HTTP.
    }
  }
  return read(await overHttp());
}
