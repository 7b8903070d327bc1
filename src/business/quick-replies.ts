/** Prepared answers that the user finds by a few letters after "/". The page loads them once. */

import type { Attachment } from '../core/records/message';
import { recordsOf } from '../core/text/values';
import { getBusinessSettings, type StoredQuickReply } from './business-api';

export interface QuickReply {
  id: string;
  /** Does not begin with a slash. */
  shortcut: string;
  text: string;
  attachments: Attachment[];
}

let quickReplies: Promise<readonly QuickReply[]> | null = null;

/** Empty after a failure. The next call then tries again. */
export function loadQuickReplies(): Promise<readonly QuickReply[]> {
  const load = (quickReplies ??= getBusinessSettings().then((settings) =>
    recordsOf(settings.quickReplies).map((reply, index) => readQuickReply(reply as StoredQuickReply, index)),
  ));
  return load.catch(() => {
    if (quickReplies === load) quickReplies = null;
    return [];
  });
}

/** Call this after a change of the settings. */
export function resetQuickReplies(): void {
  quickReplies = null;
}

function readQuickReply({ id, shortcut, text, attachments }: StoredQuickReply, index: number): QuickReply {
  return {
    id: String(id ?? `${shortcut ?? ''}-${index}`),
    shortcut: String(shortcut ?? '').replace(/^\//, ''),
    text: String(text ?? ''),
    attachments: Array.isArray(attachments) ? attachments : [],
  };
}
