/*
 * Loads an invite by its token and shows a card whose button joins the chat. `useLinkTarget` holds
 * the loading state, the refusal and the sign-in detour; this component turns them into one of
 * three views: loading, failure or card.
 */
import { pluralRu } from '../core/text/plural';
import { entryOf } from '../core/text/values';
import { type ChatInvitePreview, INVALID_INVITE, joinByInviteToken, loadInvite } from './invite-api';
import { LinkFailure, LinkTarget } from './LinkCard';
import { LinkLoading, LinkPage } from './LinkPage';
import { useLinkTarget } from './use-link-target';

/** The page of an invite link. Shows the chat and lets the visitor join. */
export function InviteShell({ token }: { token: string }) {
  const { target, refusal, isSignedIn, isOpening, isLoading, open } = useLinkTarget(token, loadInvite);

  if (isLoading) return <LinkLoading />;
  // An empty token or an answer without an invite brings no refusal, so the general advice is
  // shown instead.
  if (!target)
    return <LinkFailure title={INVALID_INVITE} reason={refusal?.message ?? 'Попросите прислать её ещё раз.'} />;
  const button = isSignedIn ? 'Присоединиться' : 'Войти и присоединиться';
  return (
    <LinkPage>
      <LinkTarget
        name={target.name}
        avatar={target.avatar}
        subtitle={describe(target)}
        button={isOpening ? 'Присоединение…' : button}
        isBusy={isOpening}
        onOpen={() => void open(() => joinByInviteToken(token, target.chatId))}
      />
    </LinkPage>
  );
}

const KINDS: Record<string, string | undefined> = { channel: 'Канал', group: 'Группа' };

function describe({ type, memberCount }: ChatInvitePreview): string {
  // A type that is not in the table is still shown, under the general word "Чат".
  const kind = entryOf(KINDS, type) ?? 'Чат';
  // Tests for a missing count, not for a falsy one: a channel without a count reads "Канал", while
  // a count of 0 is still written out.
  if (memberCount === undefined) return kind;
  return `${kind} · ${memberCount} ${pluralRu(memberCount, 'участник', 'участника', 'участников')}`;
}
