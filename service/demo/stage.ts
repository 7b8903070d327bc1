import { randomUUID } from 'node:crypto';
import type { BotRow } from '../bots/bot-rows.ts';
import { createChat, type NewChat } from '../chats/create-chat.ts';
import { startLiveShare } from '../location/live-shares.ts';
import { createPoll, type NewPoll } from '../messages/poll-rows.ts';
import { markRead } from '../chats/read-marks.ts';
import { storeMessage } from '../messages/store-message.ts';
import type { Service } from '../service.ts';
import type { ChatRow, MemberRow, MessageRow, UserRow } from '../state/records.ts';
import type { Attach } from './attachments.ts';
import { Clock } from './clock.ts';
import type { People } from './people.ts';

type Speaker = UserRow | BotRow;

interface Extras extends Partial<
  Pick<MessageRow, 'clientId' | 'asChannel' | 'topicId' | 'system' | 'inlineKeyboard' | 'marks'>
> {
  attach?: Attach[];
  reply?: Line;
  quote?: string;
  /** The post that this is a comment on. */
  under?: Line;
  forwardedFrom?: UserRow;
  /** Emoji to the people who gave it. */
  reactions?: Record<string, UserRow[]>;
  poll?: Omit<NewPoll, 'options' | 'votes' | 'coverUrl'> & {
    options: [text: string, voters: UserRow[]][];
    cover?: Attach;
  };
  viewedBy?: UserRow[];
  edited?: boolean;
  important?: boolean;
}

export interface Line {
  who: Speaker;
  at: string;
  body: string;
  extras: Extras;
  /** Set once the line has been played. */
  row?: MessageRow;
}

/** `unread` counts the last messages that the person has not read; by default everybody has read everything. */
type Kept = Partial<Omit<MemberRow, 'chatId' | 'userId'>> & { unread?: number };

const idsOf = (people: UserRow[]) => people.map(({ id }) => id);

/** A chat with what is said in it. */
export class Scene {
  readonly lines: Line[] = [];
  readonly pinned: Line[] = [];
  /** What people have done with the chat in their own lists. */
  readonly kept = new Map<number, Kept>();

  constructor(readonly chat: ChatRow) {}

  say(who: Speaker, at: string, body: string, extras: Extras = {}): Line {
    const line = { who, at, body, extras };
    this.lines.push(line);
    return line;
  }

  keep(user: UserRow, kept: Kept): this {
    this.kept.set(user.id, kept);
    return this;
  }
}

/** Where the demo's people talk. Everything is first written down, then played in the order of time. */
export class Stage {
  readonly clock = new Clock();
  private readonly scenes: Scene[] = [];

  constructor(
    readonly service: Service,
    readonly people: People,
  ) {}

  open(chat: ChatRow | (Omit<NewChat, 'members'> & { members: UserRow[] })): Scene {
    const row = 'members' in chat ? createChat(this.service, { ...chat, members: membersOf(chat.members) }) : chat;
    const scene = new Scene(row);
    this.scenes.push(scene);
    return scene;
  }

  /** A private chat of two people. */
  talk(one: UserRow, other: UserRow): Scene {
    return this.open({ type: 'private', members: [one, other] });
  }

  async play(): Promise<void> {
    const lines = this.scenes.flatMap((scene) => scene.lines.map((line) => ({ scene, line })));
    lines.sort((one, other) => one.line.at.localeCompare(other.line.at));
    for (const { scene, line } of lines) line.row = await this.store(scene.chat, line);
    for (const scene of this.scenes) this.settle(scene);
  }

  private async store({ id: chatId }: ChatRow, { who, at, body, extras }: Line): Promise<MessageRow> {
    const {
      attach = [],
      reply,
      quote,
      under,
      forwardedFrom,
      reactions = {},
      poll,
      viewedBy,
      edited,
      important,
      ...rest
    } = extras;
    const ownerId = 'ownerId' in who ? who.ownerId : who.id;
    const attachments = [];
    for (const make of attach) attachments.push(await make(this.service, ownerId));
    const row = storeMessage(this.service, {
      ...rest,
      ...('ownerId' in who ? { senderBotId: who.id } : { senderId: who.id }),
      chatId,
      body,
      attachments,
      createdAt: at,
      ...(attachments.length > 1 && { mediaGroupId: `grid:${randomUUID()}` }),
      ...(reply?.row && { replyTo: { id: reply.row.id, quote } }),
      ...(under?.row && { parentMessageId: under.row.id }),
      ...(forwardedFrom && { forwardedFrom: { senderId: forwardedFrom.id } }),
      ...(poll && { pollId: await this.askPoll(poll, ownerId) }),
      ...(viewedBy && { views: Object.fromEntries(idsOf(viewedBy).map((id) => [id, at])) }),
      ...(edited && { editedAt: new Date(Date.parse(at) + 60_000).toISOString() }),
      ...(important && { importantForAll: at }),
      reactions: Object.fromEntries(Object.entries(reactions).map(([emoji, people]) => [emoji, idsOf(people)])),
      reactedAt: Object.fromEntries(idsOf(Object.values(reactions).flat()).map((id) => [id, at])),
    });
    startLiveShare(this.service, row);
    return row;
  }

  private async askPoll({ options, cover, ...poll }: NonNullable<Extras['poll']>, ownerId: number): Promise<number> {
    const coverUrl = (await cover?.(this.service, ownerId))?.url ?? null;
    const votes = options.map(([, voters]) => idsOf(voters));
    return createPoll(this.service, {
      anonymous: false,
      coverUrl,
      ...poll,
      options: options.map(([text]) => text),
      votes,
    }).id;
  }

  private settle({ chat, pinned, kept }: Scene): void {
    const history = this.service.chats.history(chat.id);
    chat.pins = pinned.map((line) => line.row?.id ?? 0).filter(Boolean);
    for (const member of this.service.chats.membersOf(chat.id)) {
      const { unread = 0, ...own } = kept.get(member.userId) ?? {};
      const last = history.at(-1 - unread);
      if (last && member.type === 'user') markRead(this.service, member, last.id, { at: last.createdAt });
      Object.assign(member, own);
    }
  }
}

const membersOf = (people: UserRow[]) =>
  people.map(({ id }, index) => ({ userId: id, role: index === 0 ? ('owner' as const) : ('member' as const) }));
