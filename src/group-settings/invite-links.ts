import { useState } from 'react';
import { confirmAction } from '../ui/layers/confirm-action';
import type { Attempt } from '../chats/refusals';
import { type ChatInviteLink, createInviteLink, loadInviteLinks, revokeInviteLink } from './invite-links-api';

/** The links of a chat. They are loaded by `load`, each time their section opens. */
export function useInviteLinks(chatId: string, attempt: Attempt) {
  const [current, setCurrent] = useState<ChatInviteLink | null>(null);
  const [isCreating, setCreating] = useState(false);
  const [invites, setInvites] = useState<readonly ChatInviteLink[]>([]);
  const [isLoading, setLoading] = useState(false);

  const refresh = async () => {
    const listed = await loadInviteLinks(chatId);
    setInvites((known) => withKnownAddresses(listed, known));
  };

  const load = async () => {
    setLoading(true);
    await attempt(refresh);
    setLoading(false);
  };

  const create = async () => {
    setCreating(true);
    setCurrent(null);
    await attempt(async () => {
      const invite = await createInviteLink(chatId);
      if (invite.url) setCurrent(invite);
      if (invite.id) setInvites((known) => [invite, ...known.filter(({ id }) => id !== invite.id)]);
      await refresh();
    });
    setCreating(false);
  };

  const revoke = (id: string) =>
    attempt(async () => {
      if (!(await confirmAction('Отозвать пригласительную ссылку? Она перестанет работать.'))) return;
      const before = invites;
      setInvites(before.filter((invite) => invite.id !== id));
      try {
        await revokeInviteLink(chatId, id);
      } catch (error) {
        setInvites(before);
        throw error;
      }
      setCurrent((shown) => (shown?.id === id ? null : shown));
    });

  return { inviteLink: current?.url ?? '', isCreating, invites, isLoading, load, create, revoke };
}

/** Adds known addresses to the list, because the service may send an address only when the link is created. */
export const withKnownAddresses = (
  listed: readonly ChatInviteLink[],
  known: readonly ChatInviteLink[],
): ChatInviteLink[] =>
  listed.map((invite) => {
    const before = known.find(({ id }) => id === invite.id);
    return { ...invite, url: invite.url ?? before?.url, token: invite.token ?? before?.token };
  });
