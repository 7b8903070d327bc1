/**
 * The compiler knows browsers as they were in August 2023, and refuses what the older ones that people still have would
 * lack. These are the exceptions: such browsers ignore them, or have had them for long.
 */

interface CSSStyleDeclaration {
  contentVisibility: string;
}

interface IntersectionObserverInit {
  scrollMargin?: string;
}

interface RequestInit {
  priority?: 'high' | 'low' | 'auto';
}

interface RTCPeerConnection {
  addIceCandidate(candidate: RTCIceCandidateInit | null): Promise<void>;
}

/** Only documents have no text. */
interface Element {
  get textContent(): string;
  set textContent(text: string | null);
}
