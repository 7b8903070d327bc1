import type { Service } from '../service.ts';

/** A status that the members of a group can give to messages: "В работе", "Готово". */
export interface MarkRow {
  id: number;
  chatId: number;
  title: string;
  color: string;
  createdAt: string;
}

export const marks = (service: Service) => service.state.table<number, MarkRow>('marks');

export const marksOf = (service: Service, chatId: number) =>
  [...marks(service).values()].filter((mark) => mark.chatId === chatId);
