import type { Service } from '../service.ts';
import type { MemberRow } from '../state/records.ts';

/** A separate thread within a group. */
export interface TopicRow {
  id: number;
  chatId: number;
  title: string;
  color: string;
  hiddenFor: number[];
  createdAt: string;
}

export const topics = (service: Service) => service.state.table<number, TopicRow>('topics');

/** The topics of a group, newest first. */
export const topicsOf = (service: Service, chatId: number) =>
  [...topics(service).values()].filter((topic) => topic.chatId === chatId).reverse();

/** The first topic of members who have hidden the entry "Все". They would not see their own message outside of topics. */
export const topicOfForwards = (service: Service, { chatId, userId, allTopicsHidden }: MemberRow): number | undefined =>
  allTopicsHidden ? topicsOf(service, chatId).find(({ hiddenFor }) => !hiddenFor.includes(userId))?.id : undefined;

/** Shows a member everything again that they had hidden. */
export function showAllTopics(service: Service, member: MemberRow): void {
  member.allTopicsHidden = false;
  for (const topic of topicsOf(service, member.chatId)) {
    topic.hiddenFor = topic.hiddenFor.filter((id) => id !== member.userId);
  }
}
