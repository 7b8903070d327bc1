import { apiClient } from '../core/api/api-client';
import { pluralRu } from '../core/text/plural';
import { asRecord, isRecord, toNumber, toText } from '../core/text/values';
import { LinkFailure, LinkLoading, LinkPage, LinkTarget } from './LinkCard';
import { orQuoteService } from '../chats/refusals';
import { useLinkTarget } from './use-link-target';

/** The page of an invite link. Shows the chat it leads to and lets the visitor in. */
export function InviteShell({ token }: { token: string }) {
  const { target, refusal, isSignedIn, isOpening, isLoading, open } = useLinkTarget(token, loadInvite);

  if (isLoading) return <LinkLoading />;
  if (!target) return <LinkFailure title={INVALID} reason={refusal?.message ?? 'Попросите прислать её ещё раз.'} />;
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

const INVALID = 'Ссылка недействительна';

interface ChatInvitePreview {
  name: string;
  type: string;
  avatar?: string;
  /** Absent where members are not counted. */
  memberCount?: number;
  chatId?: string;
}

async function loadInvite(token: string): Promise<ChatInvitePreview | null> {
  const reply = await orQuoteService(INVALID, apiClient.get(invitePath(token)));
  const { invite } = asRecord(reply.data);
  if (!isRecord(invite)) return null;
  return {
    name: toText(invite.name) ?? '',
    type: toText(invite.type) ?? '',
    avatar: toText(invite.avatar),
    memberCount: toText(invite.memberCount) === undefined ? undefined : toNumber(invite.memberCount),
    chatId: toText(invite.chatId),
  };
}

/** Joins the chat of an invite; resolves with the page that shows it. */
export async function joinByInviteToken(token: string, expectedChatId?: string): Promise<string> {
  const reply = await orQuoteService('Не удалось присоединиться', apiClient.post(`${invitePath(token)}/join`, {}));
  const chatId = toText(asRecord(asRecord(reply.data).chat).id) ?? expectedChatId;
  return chatId ? `/m/${chatId}` : '/m';
}

const invitePath = (token: string): string => `/invites/${encodeURIComponent(token)}`;

const KINDS: Record<string, string | undefined> = { channel: 'Канал', group: 'Группа' };

function describe({ type, memberCount }: ChatInvitePreview): string {
  const kind = KINDS[type] ?? 'Чат';
  if (memberCount === undefined) return kind;
  return `${kind} · ${memberCount} ${pluralRu(memberCount, 'участник', 'участника', 'участников')}`;
}
