/** A whole bot for the reader to copy. A test runs it against the service. */
export const expressBot = (
  apiHost: string,
): string => `// Бот для Таво.Чат: роутер Express, который принимает webhook и отвечает через Bot API.
// Нужны Node.js 18 или новее и пакет express. Подключение к серверу:
//
//   import express from 'express';
//   import { botRouter } from './bot.mjs';
//   express().use(botRouter).listen(8080);

import express from 'express';

// Токен и секрет хранятся только в переменных окружения.
const TOKEN = process.env.TALCHAT_BOT_TOKEN ?? '';
const WEBHOOK_PATH = process.env.TALCHAT_BOT_WEBHOOK_PATH ?? '/test/webhook';
const WEBHOOK_SECRET = process.env.TALCHAT_BOT_WEBHOOK_SECRET ?? '';

// Вместо <token> в адрес API подставляется токен бота.
const API = '${apiHost}/v2/chat/bot/<token>'.replace('<token>', TOKEN);

export const botRouter = express.Router();
botRouter.use(express.json({ limit: '1mb' }));

// Отправляет сообщение. В options: replyToId, buttons, inlineKeyboard, attachments, mediaGroupId.
async function sendMessage(chatId, body, options = {}) {
  if (!TOKEN) throw new Error('Не задан TALCHAT_BOT_TOKEN');
  const { replyToId, buttons, inlineKeyboard, attachments, mediaGroupId } = options;
  const response = await fetch(API + '/sendMessage', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ chatId, body, replyToId, buttons, inlineKeyboard, attachments, mediaGroupId }),
  });
  const reply = await response.json().catch(() => ({}));
  if (!response.ok || reply.status >= 400) throw new Error(reply.message ?? 'Ошибка ' + response.status);
  return reply.data ?? reply;
}

const HELP = [
  '/start — приветствие',
  '/help — список команд',
  '/buttons — клавиатура с ответами',
  '/reply — ответ на ваше сообщение',
].join('\\n');

// Отвечает на сообщение человека.
async function handleMessage(update) {
  const message = update.message ?? update;
  const chatId = message.chatId;
  const text = (message.text ?? message.body ?? '').trim();

  switch (text) {
    case '/start':
      return sendMessage(chatId, 'Здравствуйте! Я бот Таво.Чат.', {
        inlineKeyboard: [
          [{ text: 'Что ты умеешь?', action: 'help' }],
          [{ text: 'Проверить связь', data: 'ping' }],
          [{ text: 'Открыть сайт', url: 'https://example.com' }],
        ],
      });
    case '/help':
      return sendMessage(chatId, HELP);
    case '/buttons':
      return sendMessage(chatId, 'Выберите ответ:', {
        buttons: [
          [
            { text: 'Да', callbackData: 'yes' },
            { text: 'Нет', callbackData: 'no' },
          ],
          [{ text: 'Помощь', action: 'help' }],
        ],
      });
    case '/reply':
      return sendMessage(chatId, 'Отвечаю на это сообщение.', { replyToId: message.id });
    default:
      return sendMessage(chatId, 'Вы написали: ' + (text || 'сообщение без текста'), {
        inlineKeyboard: [[{ text: 'Проверить связь', data: 'ping' }]],
      });
  }
}

const ANSWERS = { ping: 'pong', help: HELP, yes: 'Вы выбрали «Да».', no: 'Вы выбрали «Нет».' };

// Отвечает на нажатие кнопки.
async function handleCallback(update) {
  const callback = update.callbackQuery ?? update.callback_query ?? {};
  const chatId = callback.message?.chatId ?? callback.message?.chat_id;
  const answer = Object.hasOwn(ANSWERS, callback.data) ? ANSWERS[callback.data] : 'Эта кнопка мне незнакома.';
  return sendMessage(chatId, answer);
}

// Для проверки, что сервер работает.
botRouter.get('/health', (req, res) => {
  res.json({ ok: true, webhook: WEBHOOK_PATH });
});

botRouter.post(WEBHOOK_PATH, async (req, res) => {
  // Без секрета запрос мог бы прислать кто угодно.
  if (!WEBHOOK_SECRET || req.get('X-Chat-Secret') !== WEBHOOK_SECRET) {
    return res.status(403).json({ ok: false, error: 'Неверный секрет' });
  }
  const update = req.body ?? {};
  const isCallback = update.type === 'callback_query' || update.callbackQuery || update.callback_query;
  try {
    await (isCallback ? handleCallback(update) : handleMessage(update));
    res.json({ ok: true });
  } catch (error) {
    res.status(500).json({ ok: false, error: error.message });
  }
});`;
