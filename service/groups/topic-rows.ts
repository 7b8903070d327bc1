import type { Service } from '../service.ts';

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
