const ANSWER_TIME_MS = 15_000;
/** Only the document of this app contains this text. The sign-in page of a hotel network is a document too. */
const MARK = 'talchat-chunk-recovery';

/** The document that the web host has for this address now. Null if it cannot be loaded. */
export async function fetchPageDocument(address: string): Promise<string | null> {
  try {
    const response = await fetch(address, {
      cache: 'no-store',
      headers: { accept: 'text/html' },
      signal: AbortSignal.timeout(ANSWER_TIME_MS),
    });
    const html = await response.text();
    return html.includes(MARK) ? html : null;
  } catch {
    return null;
  }
}
