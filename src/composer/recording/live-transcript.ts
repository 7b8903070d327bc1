/** The browser's speech recognition. */
interface Recognition {
  continuous: boolean;
  interimResults: boolean;
  lang: string;
  onresult: ((event: { results: ArrayLike<ArrayLike<{ transcript: string }>> }) => void) | null;
  onerror: (() => void) | null;
  start: () => void;
  stop: () => void;
}

type RecognitionWindow = Window & {
  SpeechRecognition?: new () => Recognition;
  webkitSpeechRecognition?: new () => Recognition;
};

/** Transcribes the speech while the user is talking. Returns a function that ends this. */
export function startLiveTranscript(onText: (text: string) => void): () => void {
  const { SpeechRecognition, webkitSpeechRecognition } = window as RecognitionWindow;
  const Recogniser = SpeechRecognition ?? webkitSpeechRecognition;
  if (!Recogniser) return () => {};
  try {
    const recogniser = new Recogniser();
    recogniser.continuous = true;
    recogniser.interimResults = true;
    recogniser.lang = navigator.language || 'ru-RU';
    recogniser.onresult = ({ results }) =>
      onText(Array.from(results, (result) => result[0]?.transcript ?? '').join(''));
    recogniser.start();
    return () => {
      recogniser.onresult = null;
      recogniser.stop();
    };
  } catch {
    return () => {}; // Without a transcript, the volume is shown.
  }
}
