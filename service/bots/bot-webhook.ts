/*
 * Delivers updates to a bot's own server by POST and builds the two kinds of update, for a message
 * and for a pressed button. A bot without a webhook address is skipped, and a failed call ends as
 * a console warning, so callers don't have to handle it.
 */
import { fetchOutside } from '../http/fetch-outside.ts';
import type { MessageRow } from '../state/records.ts';
import type { BotRow } from './bot-rows.ts';

const TIMEOUT_MS = 10_000;

/** Sends an update to the bot's own server. If the server fails, the update is lost. */
export async function callWebhook({ webhookUrl, webhookSecret, username }: BotRow, update: object): Promise<void> {
  if (!webhookUrl) return;
  const headers = {
    'Content-Type': 'application/json',
    'X-Chat-Bot': username,
    ...(webhookSecret && { 'X-Chat-Secret': webhookSecret }),
  };
  const body = JSON.stringify(update);
  try {
    if (isLocalTestBot(webhookUrl)) {
      await fetch(webhookUrl, { method: 'POST', headers, body, signal: AbortSignal.timeout(TIMEOUT_MS) });
    } else {
      // The content of the response isn't needed; `resume()` lets it drain instead of leaving it
      // unread.
      (await fetchOutside(webhookUrl, { timeoutMs: TIMEOUT_MS, headers, body })).resume();
    }
  } catch (error) {
    console.warn(`Бот @${username}: сервер не ответил (${error instanceof Error ? error.message : 'сбой'})`);
  }
}

/**
 * Sender and text are each given under two names. `replyTo` becomes null because JSON would drop
 * an undefined field.
 */
export const messageUpdate = ({ id, chatId, body, senderId, attachments, replyTo, createdAt }: MessageRow) => ({
  type: 'message',
  message: {
    id,
    chatId,
    senderId,
    fromUserId: senderId,
    text: body,
    body,
    kind: 'text',
    attachments,
    buttons: [],
    replyTo: replyTo ?? null,
    createdAt,
  },
});

export const pressUpdate = ({ id, chatId }: MessageRow, data: string) => ({
  type: 'callback_query',
  callbackQuery: { data, message: { id, chatId } },
});

/** Servers on this machine are only called if its owner has allowed this. */
function isLocalTestBot(address: string): boolean {
  return process.env.LOCAL_BOTS === '1' && ['localhost', '127.0.0.1'].includes(new URL(address).hostname);
}
