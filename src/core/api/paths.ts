/** The address of a chat, or of something that belongs to it: `chatPath('17', 'messages')`. */
export const chatPath = (chatId: string, ...parts: string[]): string =>
  ['/chats', ...[chatId, ...parts].map(encodeURIComponent)].join('/');
