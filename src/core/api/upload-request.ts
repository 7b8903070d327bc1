/**
 * Sends one upload through XMLHttpRequest and presents its reply in the shape of a `fetch`
 * response. Progress goes to the callback while the body is sent. The promise settles once: with
 * the reply, whatever its status, or with an error when the connection fails or the signal aborts.
 */
export interface UploadProgress {
  loaded: number;
  /** The size of the upload, if the browser knows it. */
  total?: number;
}

interface UploadRequest {
  method: string;
  headers: Headers;
  body: string | FormData | undefined;
  signal: AbortSignal;
}

/** `fetch` for uploads with progress. Only XMLHttpRequest reports the progress of an upload. */
export function sendWithProgress(
  url: string,
  { method, headers, body, signal }: UploadRequest,
  onProgress: (progress: UploadProgress) => void,
): Promise<Pick<Response, 'status' | 'text' | 'headers'>> {
  return new Promise((resolve, reject) => {
    // A signal that has already aborted fires no more events, so the listener below would miss it.
    // Thrown here, the reason rejects the promise.
    signal.throwIfAborted();
    const request = new XMLHttpRequest();
    request.open(method, url);
    request.withCredentials = true;
    headers.forEach((value, name) => request.setRequestHeader(name, value));
    request.upload.addEventListener('progress', ({ loaded, total, lengthComputable }) =>
      onProgress({ loaded, total: lengthComputable ? total : undefined }),
    );
    request.addEventListener('load', () => {
      // Callers can read only these two headers. A missing one reads as an empty string, not null.
      const headers = new Headers({
        'content-type': request.getResponseHeader('content-type') ?? '',
        'retry-after': request.getResponseHeader('retry-after') ?? '',
      });
      resolve({ status: request.status, headers, text: async () => request.responseText });
    });
    request.addEventListener('error', () => reject(new TypeError('Upload failed')));
    // Passes on the signal's own reason, so the caller can tell a timeout from a cancellation.
    request.addEventListener('abort', () => reject(signal.reason));
    signal.addEventListener('abort', () => request.abort(), { once: true });
    request.send(body);
  });
}
