/** What happens to the draft of one chat. Pure rules, without a store. */

import { hashOf } from '../core/text/hash';
import { joinTexts } from './join-texts';

export interface Draft {
  /** What stands in the field. */
  readonly text: string;
  /** Texts of sent messages that no queue has stored yet. If the page closes before, they are a draft again. */
  readonly leaving: readonly string[];
  /** Whether this page still has to tell the service. */
  readonly isUnsaved: boolean;
  /** Whether another page of this browser writes it. That one saves it, and this one only shows it. */
  readonly isElsewhere: boolean;
  /** Whether the device has it sealed and is still opening it. */
  readonly isSealed: boolean;
  /**
   * What remains of an unsaved draft if another device sends or deletes its own part of it. Missing for drafts that this
   * device alone has written.
   */
  readonly ownPart?: string;
  /** Hashes of the texts that the service has had. When it tells one of them again, it is no news. */
  readonly former: readonly number[];
}

/** An old answer cannot have more than a few texts ago. */
const MAX_FORMER_TEXTS = 20;

export const NO_DRAFT: Draft = {
  text: '',
  leaving: [],
  isUnsaved: false,
  isElsewhere: false,
  isSealed: false,
  former: [],
};

/** A draft that another page has stored. `former` is missing if the service has the draft. */
export const stored = (text: string, former?: readonly number[]): Draft =>
  told({ ...NO_DRAFT, text, isElsewhere: former !== undefined, former: former ?? [] }, text);

/** The user has changed the text. */
export const written = (draft: Draft, text: string): Draft => ({
  ...draft,
  text: text.trim() ? text : '',
  isElsewhere: false,
  isSealed: false,
  ownPart: undefined,
});

/** The text is being sent. */
export const sending = (draft: Draft): Draft => ({
  ...written(draft, ''),
  leaving: [...draft.leaving, draft.text],
});

/** A queue has stored the message, or the user has its text back. */
export const settled = (draft: Draft, sent: string): Draft => ({
  ...draft,
  leaving: draft.leaving.toSpliced(draft.leaving.indexOf(sent), 1),
});

/** What the device and the service keep. */
export const keptText = ({ leaving, text }: Draft): string => [...leaving, text].filter(Boolean).join('\n');

/** The service has this text now, or will have it soon. */
export const told = (draft: Draft, text: string): Draft => ({
  ...draft,
  former: [...draft.former, hashOf(text)].slice(-MAX_FORMER_TEXTS),
});

/** The service has the draft of this device. After an empty one, the same words are news when another device writes them. */
export const agreed = (draft: Draft): Draft => ({
  ...draft,
  isUnsaved: false,
  former: keptText(draft) ? draft.former : [],
});

/** The service tells the draft that it has. If both devices have written, the draft gets both texts. */
export function heard(draft: Draft, text: string): Draft {
  const { isUnsaved, isSealed, ownPart, former } = draft;
  const isSame = !isSealed && keptText(draft) === text;
  if (!isUnsaved) return isSame ? draft : agreed(told(written(draft, text), text));
  if (isSame && text) return agreed(told(draft, text));
  const isNews = text ? !former.includes(hashOf(text)) : ownPart !== undefined;
  if (isSealed || !(isNews || ownPart === '')) return draft;
  const own = ownPart ?? draft.text;
  const both = joinTexts(text, own);
  const joined = told(written(draft, both), text);
  return text ? { ...joined, ownPart: both === text ? '' : own } : joined;
}
