/*
 * Registers the routes that list, create, hide and delete a group's topics. A topic is one row for
 * the whole group, but visibility is personal: `hiddenFor` names the users who hid that topic, and
 * `allTopicsHidden` on the member row hides the general entry. Answers combine both for one user.
 * Changes are made on the rows themselves, so a list built afterwards already shows them.
 */
import { requireManager, requireMember } from '../chats/access.ts';
import { announceChat, peopleIn } from '../chats/announce.ts';
import { readLabel } from './labels.ts';
import { type TopicRow, topics, topicsOf } from './topic-rows.ts';
import { ApiError, badRequest, forbidden, notFound } from '../http/api-error.ts';
import { readId } from '../http/read.ts';
import type { Service } from '../service.ts';
import type { MemberRow } from '../state/records.ts';

const MAX_TOPICS = 100;

/** The topics of a group. Each member can hide topics. */
export function registerTopics(service: Service): void {
  // Turns `hiddenFor` into a yes or no for this user, so the answer does not list who else has
  // hidden the topic.
  const view = ({ id, title, color, hiddenFor, createdAt }: TopicRow, userId: number) => ({
    id,
    title,
    color,
    hidden: hiddenFor.includes(userId),
    createdAt,
  });
  const listFor = ({ chatId, userId, allTopicsHidden }: MemberRow) => ({
    topics: topicsOf(service, chatId).map((topic) => view(topic, userId)),
    allHidden: allTopicsHidden === true,
  });

  service.route('GET /chats/:chatId/topics', ({ user, params }) =>
    listFor(requireMember(service, user, params.chatId).member),
  );

  service.route('POST /chats/:chatId/topics', ({ user, params, body }) => {
    const { chat } = requireManager(service, user, params.chatId);
    if (chat.type !== 'group') throw forbidden('Темы есть только в группах');
    const label = readLabel(body);
    const present = topicsOf(service, chat.id);
    if (present.length >= MAX_TOPICS) throw new ApiError(409, 'В группе уже слишком много тем');
    if (present.some((topic) => topic.title === label.title)) throw new ApiError(409, 'Такая тема уже есть');
    const topic: TopicRow = {
      ...label,
      id: service.state.nextId('topic'),
      chatId: chat.id,
      hiddenFor: [],
      createdAt: new Date().toISOString(),
    };
    topics(service).set(topic.id, topic);
    return { topic: view(topic, user.id) };
  });

  service.route('PATCH /chats/:chatId/topics/:topicId/visibility', ({ user, params, body }) => {
    const { chat, member } = requireMember(service, user, params.chatId);
    const hidden = body.hidden === true;
    const all = topicsOf(service, chat.id);
    const topic = all.find((one) => one.id === readId(params.topicId));
    // For the general entry, the client sends 'all' instead of an id. `readId` gives undefined for
    // it, so no topic matches.
    if (!topic && params.topicId !== 'all') throw notFound('Тема не найдена');
    // Counts what stays visible besides the entry being changed. If topic B and the general entry
    // are hidden, hiding topic A leaves 0 others and is refused. For 'all', `topic` is undefined,
    // so all topics the user still sees count.
    const others = all.filter((one) => one !== topic && !one.hiddenFor.includes(user.id)).length;
    const allShown = topic !== undefined && !member.allTopicsHidden;
    if (hidden && !others && !allShown) throw badRequest('Хотя бы одна тема должна оставаться видимой');
    // The id is taken out first, so hiding a topic twice does not list the user twice.
    if (topic) topic.hiddenFor = [...topic.hiddenFor.filter((id) => id !== user.id), ...(hidden ? [user.id] : [])];
    else member.allTopicsHidden = hidden;
    return listFor(member);
  });

  service.route('DELETE /chats/:chatId/topics/:topicId', ({ user, params }) => {
    const { chat } = requireManager(service, user, params.chatId);
    const topicId = readId(params.topicId) ?? 0;
    if (topics(service).get(topicId)?.chatId !== chat.id) throw notFound('Тема не найдена');
    topics(service).delete(topicId);
    // Must be read before the removal: the chat is announced again if its last message belonged to
    // the topic. Without messages, this is undefined and nothing is announced.
    const last = service.chats.history(chat.id).at(-1);
    // `toReversed` returns a copy, so removing messages does not disturb the loop.
    for (const message of service.chats.history(chat.id).toReversed()) {
      if (message.topicId === topicId) service.chats.removeMessage(message);
    }
    service.hub.emitEach(peopleIn(service, chat.id), 'chat-topic-deleted', () => ({ chatId: chat.id, topicId }));
    if (last?.topicId === topicId) announceChat(service, chat, {}, { supersedesId: last.id });
    return {};
  });
}
