/** Prepared answers that the user finds by a few letters after "/". */

import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { ownKey, queryClient } from '../core/api/query-client';
import { onReturn } from '../core/on-return';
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

/** Several signs of a return come together. */
const RETURN_MS = 1000;

const buildQuery = () => ({
  queryKey: ownKey('quick-replies'),
  queryFn: async (): Promise<readonly QuickReply[]> =>
    recordsOf((await getBusinessSettings()).quickReplies).map((reply, index) =>
      readQuickReply(reply as StoredQuickReply, index),
    ),
  // While the service is silent, the user works with the replies that were read last.
  gcTime: Number.POSITIVE_INFINITY,
});

/**
 * The replies that were read last. Nobody tells when another device changes them, so each opened list reads them again.
 */
export function useQuickReplies(): readonly QuickReply[] {
  useEffect(followReturns, []);
  return useQuery({ ...buildQuery(), refetchOnMount: 'always' }).data ?? [];
}

/** Reads the replies once a page, before somebody needs them. Pages of people who have none do not ask again. */
export async function readQuickRepliesAhead(): Promise<void> {
  const query = buildQuery();
  await queryClient.prefetchQuery({ ...query, staleTime: Number.POSITIVE_INFINITY });
  if (queryClient.getQueryData<readonly QuickReply[]>(query.queryKey)?.length) followReturns();
}

let isFollowing = false;

/** Whoever has just changed a price on the phone may send it from here at once. */
function followReturns(): void {
  if (isFollowing) return;
  isFollowing = true;
  onReturn(() => void queryClient.prefetchQuery({ ...buildQuery(), staleTime: RETURN_MS }));
}

/** Call this after a change of the settings. */
export function resetQuickReplies(): void {
  queryClient.removeQueries({ queryKey: buildQuery().queryKey });
  void readQuickRepliesAhead();
}

function readQuickReply({ id, shortcut, text, attachments }: StoredQuickReply, index: number): QuickReply {
  return {
    id: String(id ?? `${shortcut ?? ''}-${index}`),
    shortcut: String(shortcut ?? '').replace(/^\//, ''),
    text: String(text ?? ''),
    attachments: Array.isArray(attachments) ? attachments : [],
  };
}
