import type { LastWords } from './last-words';
import { fieldsOf, type Note } from './note-records';
import { useNotesStore } from './notes-store';

/**
 * Gives the unsent words of known notes to the service worker, which outlives the page. They also stay on this device,
 * like changes that were sent without an answer.
 */
export function handOverNotes(): void {
  const worker = navigator.serviceWorker?.controller;
  if (!worker) return;
  const handOver = (note: Note): Note => {
    const { serverId, saved, sent = {}, refusal } = note;
    const own = fieldsOf(note);
    if (!note.dirty || !serverId || !saved || refusal) return note;
    if (own.title === saved.title && own.body === saved.body) return note;
    worker.postMessage({ type: 'chat-last-words', words: { serverId, own, saved, sent } satisfies LastWords });
    return { ...note, sent: { body: own.body, ...sent } };
  };
  useNotesStore.setState(({ notes }) => ({ notes: notes.map(handOver) }));
}
