import { useEffect, useEffectEvent, useState } from 'react';
import { onChatNews } from '../core/realtime/chat-news';
import { useChanges } from '../core/stores/use-changes';
import { confirmAction } from '../ui/layers/confirm-action';
import type { Refusals } from '../ui/layers/use-refusals';
import {
  type ChatInviteLink,
  createInviteLink,
  inviteAddressOf,
  loadInviteLinks,
  revokeInviteLink,
} from './invite-links-api';

const NOT_LOADED: readonly ChatInviteLink[] = [];

/** The links of a chat. They are loaded by `load`, each time their section opens. */
export function useInviteLinks(chatId: string, { attempt, attemptLoad }: Refusals) {
  const [current, setCurrent] = useState<ChatInviteLink | null>(null);
  const [isCreating, setCreating] = useState(false);
  const [invites, changes] = useChanges(NOT_LOADED);
  const [isLoading, setLoading] = useState(false);
  const isKnown = invites !== NOT_LOADED;

  const refresh = async () => {
    const take = changes.ask();
    const listed = await loadInviteLinks(chatId);
    take(withKnownAddresses(listed, changes.accepted()));
  };

  /** Somebody may have come in by a link. If an update fails, the shown links stay. */
  const follow = useEffectEvent(() => {
    if (isKnown) refresh().catch(() => null);
  });
  useEffect(() => onChatNews(chatId, () => follow()), [chatId]);

  const load = async () => {
    setLoading(true);
    await attemptLoad(refresh);
    setLoading(false);
  };

  const create = async () => {
    setCreating(true);
    setCurrent(null);
    await attempt(async () => {
      const invite = await createInviteLink(chatId);
      if (invite.url) setCurrent(invite);
      if (invite.id) changes.confirm((known) => [invite, ...without(invite.id, known)]);
      await refresh();
    });
    setCreating(false);
  };

  const revoke = (id: string) =>
    attempt(async () => {
      const { url, token } = invites.find((invite) => invite.id === id) ?? {};
      const address = url ?? inviteAddressOf(token);
      if (!(await confirmAction('Отозвать пригласительную ссылку? Она перестанет работать.', undefined, address)))
        return;
      const revocation = changes.make(
        (known) => without(id, known),
        () => revokeInviteLink(chatId, id),
      );
      // After a lost answer, the link may be gone.
      revocation.catch(() => refresh().catch(() => null));
      await revocation;
      setCurrent((shown) => (shown?.id === id ? null : shown));
    });

  return { inviteLink: current?.url ?? '', isCreating, invites, isKnown, isLoading, load, create, revoke };
}

const without = (inviteId: string, invites: readonly ChatInviteLink[]) => invites.filter(({ id }) => id !== inviteId);

/** Adds known addresses to the list, because the service may send an address only when the link is created. */
export const withKnownAddresses = (
  listed: readonly ChatInviteLink[],
  known: readonly ChatInviteLink[],
): ChatInviteLink[] =>
  listed.map((invite) => {
    const before = known.find(({ id }) => id === invite.id);
    return { ...invite, url: invite.url ?? before?.url, token: invite.token ?? before?.token };
  });
