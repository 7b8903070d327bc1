import type { Message } from '../../core/records/message';
import { isUnreadable } from '../../core/secret/cipher';
import { knownTranscript } from '../../message/audio/voice-transcript';

const BEFORE = 20;
const AFTER = 60;
const WITHOUT_MATCH = 80;

interface SearchSnippet {
  before: string;
  match: string;
  after: string;
}

/** The searched words in a found text, with the text around them. */
export function snippetOf(text: string, words: string): SearchSnippet {
  const place = text.toLowerCase().indexOf(words.toLowerCase());
  if (place < 0) return { before: whole(text.slice(0, WITHOUT_MATCH)), match: '', after: '' };
  const end = place + words.length;
  return {
    before: whole(text.slice(Math.max(0, place - BEFORE), place)),
    match: text.slice(place, end),
    after: whole(text.slice(end, end + AFTER)),
  };
}

/** What one can read in a message and contains these lower-case words, also the name of a file or what was said. */
export function textWith(needle: string, message: Message): string | undefined {
  const { text, caption, poll, file } = message;
  const written = isUnreadable(message) ? [] : [text, caption];
  const texts = [...written, poll?.question, file?.name, knownTranscript(message)];
  return texts.find((part) => part?.toLowerCase().includes(needle));
}

/** Removes half of an emoji that was cut in two. */
const whole = (text: string): string => text.replace(/^[\uDC00-\uDFFF]|[\uD800-\uDBFF]$/g, '');
