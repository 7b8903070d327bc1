import { connectSocket, getSocket } from './socket';

interface Patience {
  limitMs: number;
  /** Whether a failed attempt to connect is no reason to give up: the next one may succeed. */
  outlastsFailures?: boolean;
}

/** Connects the socket if necessary, and fails if that takes too long. */
export function waitForSocket({ limitMs, outlastsFailures }: Patience): Promise<void> {
  const socket = getSocket();
  if (socket.connected) return Promise.resolve();
  return new Promise((resolve, reject) => {
    const settle = (error?: Error) => {
      clearTimeout(timer);
      socket.off('connect', handleConnect);
      socket.off('connect_error', settle);
      if (error) reject(error);
      else resolve();
    };
    const handleConnect = () => settle();
    const timer = setTimeout(() => settle(new Error('Socket connection timeout')), limitMs);
    socket.on('connect', handleConnect);
    if (!outlastsFailures) socket.on('connect_error', settle);
    connectSocket();
  });
}
