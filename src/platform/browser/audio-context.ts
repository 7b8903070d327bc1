let context: AudioContext | null | undefined;

/** The page's only audio context, for tones and for decoding. Null if the browser has none. */
export function sharedAudioContext(): AudioContext | null {
  if (context === undefined) context = createContext();
  return context;
}

function createContext(): AudioContext | null {
  try {
    const created = new AudioContext();
    // Browsers allow sound only after the user has touched the page, and a phone call may interrupt it at any time.
    const resume = () => {
      if (created.state !== 'running') void created.resume();
    };
    for (const gesture of ['pointerup', 'keydown']) window.addEventListener(gesture, resume, true);
    return created;
  } catch {
    return null; // The device has no sound hardware, or the page has too many contexts.
  }
}
