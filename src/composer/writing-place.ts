/** A chat, or the comments on one of its posts. Each has its own text and files. */
export const writingPlaceOf = (chatId: string, place: { parentMessageId?: string | null } = {}): string =>
  place.parentMessageId ? `${chatId}:${place.parentMessageId}` : chatId;
