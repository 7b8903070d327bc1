let context: AudioContext | null | undefined;

/** The page's one audio context for tones and for decoding; null where there is none. */
export function sharedAudioContext(): AudioContext | null {
  if (context === undefined) context = createContext();
  return context;
}

function createContext(): AudioContext | null {
  try {
    const created = new AudioContext();
    // Browsers keep sound off until the page was touched, and a phone call may interrupt it at any time.
    const resume = () => {
      if (created.state !== 'running') void created.resume();
    };
    for (const gesture of ['pointerup', 'keydown']) window.addEventListener(gesture, resume, true);
    return created;
  } catch {
    return null; // No sound hardware, or too many contexts on this page.
  }
}
