/** A large file may take hours, but something must arrive within this time. */
const LONGEST_SILENCE_MS = 30_000;

/** Requests a file of any size. Fails when nothing arrives any more, also while the answer is being read. */
export async function fetchFile(address: string, options: RequestInit = {}): Promise<Response> {
  const silence = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const listen = () => {
    clearTimeout(timer);
    timer = setTimeout(() => silence.abort(), LONGEST_SILENCE_MS);
  };
  const heard = new TransformStream<Uint8Array, Uint8Array>({
    transform: (part, stream) => {
      listen();
      stream.enqueue(part);
    },
    flush: () => clearTimeout(timer),
  });
  listen();
  const reply = await fetch(address, { ...options, signal: silence.signal });
  return new Response(reply.body?.pipeThrough(heard), reply);
}
