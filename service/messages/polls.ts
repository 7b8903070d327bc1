/*
 * Creates polls, takes votes and lists voters. A poll is stored apart from the messages that show
 * it, which refer to it by `pollId`, so copies share one set of votes. Two circles of chats
 * matter: any readable chat with a copy lets a user see the poll, while voting and the list of
 * voters depend on the chats where its author posted it. After a vote, the people of every chat
 * with a copy are told.
 */
import { isBlockedIn, mayRead, requireVisit, requireWriting, speaksForChannel } from '../chats/access.ts';
import { peopleIn, tell } from '../chats/announce.ts';
import { chatsOfPoll, createPoll, type PollRow, polls, vote } from './poll-rows.ts';
import { readParent, readTopic } from './message-sending.ts';
import { publishMessage } from './publish-message.ts';
import { ApiError, badRequest, forbidden, notFound } from '../http/api-error.ts';
import { readAddress } from './read-attachments.ts';
import { readId, readIds, readText } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { ChatRow, UserRow } from '../state/records.ts';
import { messageFor } from './message-view.ts';
import { pollFor } from './poll-view.ts';
import { personFor } from '../people/user-view.ts';

/**
 * The keys are the results of `vote` other than `taken`; a new kind of refusal needs a text here.
 */
const REFUSALS = {
  closed: 'Опрос уже закрыт',
  unknown: 'Такого варианта нет',
  final: 'Изменить голос в этом опросе нельзя',
};

/** Polls in messages. */
export function registerPolls(service: Service): void {
  // Polls of earlier versions do not know who has asked them.
  for (const poll of polls(service).values()) poll.authorId ??= service.chats.withPoll(poll.id)[0]?.senderId;

  service.route('POST /chats/:chatId/polls', ({ user, params, body }) => {
    const visit = requireVisit(service, user, params.chatId);
    const { chat } = visit;
    const parentMessageId = readParent(service, chat, body.parentMessageId);
    const topicId = readTopic(service, chat.id, body.topicId);
    // Runs after the parent is read, because the right to write depends on whether this is a
    // comment.
    requireWriting(service, user, visit, parentMessageId !== undefined);
    // Anything but an array counts as no options and is refused below for having fewer than two.
    const options = Array.isArray(body.options) ? body.options.map((text) => readText(text)) : [];
    const question = readText(body.question);
    const description = readText(body.description);
    if (question.length < 3 || question.length > 200) throw badRequest('Вопрос: от 3 до 200 знаков');
    if (options.length < 2 || options.length > 12) throw badRequest('Вариантов ответа: от 2 до 12');
    if (options.some((text) => !text || text.length > 100)) throw badRequest('Вариант ответа: от 1 до 100 знаков');
    if (description.length > 2000) throw badRequest('Описание: не больше 2000 знаков');
    // Stored once all checks have passed, so a refused request leaves no poll behind. `anonymous`
    // is always passed, so leaving it out of the request gives an open poll, although `createPoll`
    // alone defaults to an anonymous one.
    const poll = createPoll(service, {
      authorId: user.id,
      question,
      description,
      options,
      coverUrl: readAddress(body.coverUrl) ?? null,
      anonymous: body.anonymous === true,
      multiple: body.multiple === true,
      allowRevote: body.allowRevote !== false,
    });
    // Signing as the channel leaves `senderId` with the user. `chatsOfPoll` compares it with the
    // poll's `authorId`, so voting depends on the two being equal.
    const signed = speaksForChannel(visit, parentMessageId) && { asChannel: true };
    const place = { chatId: chat.id, parentMessageId, topicId };
    const message = publishMessage(service, { ...place, senderId: user.id, ...signed, pollId: poll.id });
    return { message: messageFor(service, user, message) };
  });

  /** A poll in any chat that the user can read. Forwarded copies share the votes. */
  const requirePoll = (user: UserRow, pollId: unknown): PollRow => {
    const poll = polls(service).get(readId(pollId) ?? 0);
    // A poll that does not exist and one the user cannot read get the same answer.
    if (!poll || !isShownTo(poll, (chat) => mayRead(service, user, chat))) throw notFound('Опрос не найден');
    return poll;
  };
  const isShownTo = ({ id }: PollRow, accepts: (chat: ChatRow) => boolean) =>
    service.chats.withPoll(id).some(({ chatId }) => {
      const chat = service.chats.chat(chatId);
      return chat !== undefined && accepts(chat);
    });

  service.route('POST /polls/:pollId/votes', ({ user, params, body }) => {
    const poll = requirePoll(user, params.pollId);
    // One suitable chat is enough: a user blocked in one of the author's chats may still vote
    // through another.
    const mayVote = (chat: ChatRow) => mayRead(service, user, chat) && !isBlockedIn(service, user.id, chat);
    if (!chatsOfPoll(service, poll).some(mayVote)) throw forbidden('Голосовать здесь нельзя');
    // With revoting and a single choice, a voter for 1 who sends [2] moves to 2, and sending [2]
    // again withdraws the vote. With several choices, a voter for 1 and 2 who sends [2] keeps 1.
    // Without a known option the result is `unknown`.
    const result = vote(poll, user.id, readIds(body.optionIds));
    if (result !== 'taken') throw new ApiError(409, REFUSALS[result]);
    for (const { id: messageId, chatId } of service.chats.withPoll(poll.id)) {
      // The poll is built anew for each recipient, since their own choices and whether it looks
      // closed differ.
      tell(service, peopleIn(service, chatId), 'poll:update', (one) => ({
        messageId,
        poll: pollFor(service, one, poll),
      }));
    }
    return { poll: pollFor(service, user, poll) };
  });

  service.route('GET /polls/:pollId/voters', ({ user, params }) => {
    const poll = requirePoll(user, params.pollId);
    if (poll.anonymous) throw forbidden('Это анонимный опрос');
    // Stricter than voting: being able to read the chat is not enough, the user must be a member.
    if (!chatsOfPoll(service, poll).some(({ id }) => service.chats.member(id, user.id))) {
      throw forbidden('Кто голосовал, видят только участники чата');
    }
    const voters = (ids: number[]) =>
      ids.flatMap((id) => {
        const person = service.users.get(id);
        // Voters without a user record are left out, so this list can be shorter than the number
        // of votes shown in the poll.
        if (!person) return [];
        const { username: name, avatar } = personFor(service, user, person);
        return [{ id, name, avatar }];
      });
    return { options: poll.options.map(({ id, text, voterIds }) => ({ id, text, voters: voters(voterIds) })) };
  });
}
