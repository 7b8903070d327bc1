/*
 * Lets the demo's chats be written as scripts and turns them into stored messages. A Scene
 * collects the lines of one chat, and a Stage collects the scenes. Nothing is sent until play,
 * which merges the lines of all scenes by time, stores them one after another, and then sets pins,
 * read marks and members' settings. Lines refer to each other as objects, because message ids
 * exist only once play has stored them.
 */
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

/**
 * The two are told apart by ownerId, which a bot has and a user lacks.
 */
type Speaker = UserRow | BotRow;

/**
 * The picked fields go into the message unchanged. The ones declared below are translated by
 * Stage.store.
 */
interface Extras extends Partial<
  Pick<MessageRow, 'clientId' | 'asChannel' | 'topicId' | 'system' | 'inlineKeyboard' | 'marks'>
> {
  attach?: Attach[];
  /**
   * The answered line needs an earlier time than this one. Otherwise it has no row yet when this
   * one is stored, and the reply is left out.
   */
  reply?: Line;
  quote?: string;
  /** The post, if this line is a comment. */
  under?: Line;
  forwardedFrom?: UserRow;
  /** The people who gave each emoji. */
  reactions?: Record<string, UserRow[]>;
  poll?: Omit<NewPoll, 'options' | 'votes' | 'coverUrl'> & {
    /**
     * Each option stands beside its voters, and askPoll splits them into two parallel lists.
     */
    options: [text: string, voters: UserRow[]][];
    cover?: Attach;
  };
  viewedBy?: UserRow[];
  edited?: boolean;
  important?: boolean;
}

interface Line {
  who: Speaker;
  at: string;
  body: string;
  extras: Extras;
  /** Set after the line was sent. */
  row?: MessageRow;
}

/** `unread` is the number of last messages that the user has not read. By default, all messages are read. */
type Kept = Partial<Omit<MemberRow, 'chatId' | 'userId'>> & { unread?: number };

const idsOf = (people: UserRow[]) => people.map(({ id }) => id);

/** A chat and its messages. */
export class Scene {
  readonly lines: Line[] = [];
  /**
   * These should also be in lines, as settle leaves out a pinned line that was never sent.
   */
  readonly pinned: Line[] = [];
  /** The members' own settings for the chat. */
  readonly kept = new Map<number, Kept>();

  constructor(readonly chat: ChatRow) {}

  /**
   * Only records the line. The returned object can serve as reply, under or pinned for others.
   */
  say(who: Speaker, at: string, body: string, extras: Extras = {}): Line {
    const line = { who, at, body, extras };
    this.lines.push(line);
    return line;
  }

  /**
   * A second call for the same user replaces the first one, it does not add to it.
   */
  keep(user: UserRow, kept: Kept): this {
    this.kept.set(user.id, kept);
    return this;
  }
}

/** Collects all chats of the demo. At the end, the messages are sent in the order of their times. */
export class Stage {
  readonly clock = new Clock();
  private readonly scenes: Scene[] = [];

  constructor(
    readonly service: Service,
    readonly people: People,
  ) {}

  /**
   * Takes either an existing chat or the description of a new one, which is recognised by its
   * members. In a new chat the first member becomes the owner.
   */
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
    // The times are ISO strings, so comparing them as text compares the moments. Lines with equal
    // times keep the order in which they were written, because the sort is stable.
    lines.sort((one, other) => one.line.at.localeCompare(other.line.at));
    // One at a time, so that a row is set before a later line refers to it.
    for (const { scene, line } of lines) line.row = await this.store(scene.chat, line);
    // Has to wait for all messages, since pins and read marks need their ids.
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
    // Files and polls of a bot belong to the person who owns it.
    const ownerId = 'ownerId' in who ? who.ownerId : who.id;
    const attachments = [];
    // Made in sequence, which keeps the attachments in the order of the script.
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
    // For options [['Да', [anna, igor]], ['Нет', []]] the texts are ['Да', 'Нет'] and the votes
    // are the two ids and an empty list, matched by position.
    const votes = options.map(([, voters]) => idsOf(voters));
    return createPoll(this.service, {
      anonymous: false,
      coverUrl,
      authorId: ownerId,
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
      // Finds the last message read. With 5 messages and unread 2 this is at(-3), the third one.
      // If unread covers the whole history, there is none, and no mark is set.
      const last = history.at(-1 - unread);
      if (last && member.type === 'user') markRead(this.service, member, last.id, { at: last.createdAt });
      // Comes after markRead, so a scene's own settings have the last word.
      Object.assign(member, own);
    }
  }
}

const membersOf = (people: UserRow[]) =>
  people.map(({ id }, index) => ({ userId: id, role: index === 0 ? ('owner' as const) : ('member' as const) }));
