/** The code samples of the bot documentation. Tests send these bodies to the service and run this code. */

export interface Sample {
  title: string;
  code: string;
}

/**
 * Builds the samples in the order in which they are to be read, with `apiHost` filled in.
 * `<token>` stays as a placeholder for the reader to replace. The host is joined directly to
 * "/v2", so it must come without a slash at its end.
 */
export function botApiSamples(apiHost: string): Record<'requests' | 'attachments' | 'updates', Sample[]> {
  const sendAddress = `${apiHost}/v2/chat/bot/<token>/sendMessage`;
  return {
    requests: [
      { title: 'Endpoint', code: `POST ${sendAddress}` },
      { title: 'Тело запроса (JSON)', code: json(REQUEST) },
      { title: 'JavaScript (fetch)', code: fetchSample(apiHost) },
      { title: 'Python (requests)', code: pythonSample(apiHost) },
      { title: 'PHP (cURL)', code: phpSample(apiHost) },
    ],
    attachments: [
      { title: 'Типы вложений (attachments[].kind)', code: ATTACHMENT_KINDS },
      { title: 'Медиа-группа (несколько фото/видео)', code: json(MEDIA_GROUP) },
    ],
    updates: [
      { title: 'Входящее сообщение (POST на ваш webhook)', code: json(INCOMING_MESSAGE) },
      { title: 'Ответить на webhook (Node.js / Express)', code: webhookSample(apiHost) },
    ],
  };
}

/**
 * Indents by two spaces for reading. This constant must stay above ATTACHMENT_KINDS, which calls
 * it while the module loads; further down, that call would throw. The uses in botApiSamples run
 * later and do not depend on the order.
 */
const json = (value: unknown): string => JSON.stringify(value, null, 2);

/**
 * Shows the optional parts together. `inlineKeyboard` is an array of arrays: here two inner arrays
 * with one button each, the first with a `url` and the second with `data`.
 */
const REQUEST = {
  chatId: 123,
  body: 'Здравствуйте! Это бот Таво.Чат.',
  attachments: [{ kind: 'photo', url: 'https://example.com/photo.jpg', name: 'photo.jpg' }],
  inlineKeyboard: [[{ text: 'Открыть сайт', url: 'https://example.com' }], [{ text: 'Проверить связь', data: 'ping' }]],
  replyToId: 456,
};

/**
 * Plain text followed by a JSON body, so the whole block cannot be parsed as JSON.
 */
const ATTACHMENT_KINDS = `photo — изображение (JPG, PNG, WebP)
video — видео (MP4)
file  — любой файл
music — аудиозапись
voice — голосовое сообщение

${json({
  chatId: 123,
  body: 'Фото к заказу',
  attachments: [{ kind: 'photo', url: 'https://example.com/photo.jpg', name: 'photo.jpg', size: 204800 }],
})}`;

/**
 * One message body carries all three files under one `mediaGroupId`. Each attachment names its own
 * `kind`, so photos and a video can stand side by side.
 */
const MEDIA_GROUP = {
  chatId: 123,
  body: 'Три кадра с выставки',
  mediaGroupId: 'album-1',
  attachments: [
    { kind: 'photo', url: 'https://example.com/one.jpg', name: 'one.jpg' },
    { kind: 'photo', url: 'https://example.com/two.jpg', name: 'two.jpg' },
    { kind: 'video', url: 'https://example.com/three.mp4', name: 'three.mp4' },
  ],
};

/**
 * The ids match REQUEST: its `replyToId` of 456 answers this message in chat 123. The text arrives
 * as `text`, while REQUEST sends its own as `body`.
 */
const INCOMING_MESSAGE = {
  id: 456,
  chatId: 123,
  senderId: 78,
  text: 'Привет!',
  kind: 'text',
  buttons: [],
  replyTo: null,
  createdAt: '2026-01-15T09:30:00.000Z',
};

/**
 * Only `apiHost` is filled in by this template. The sample joins its token with `+`, because
 * backticks or a `${` meant for the reader's code would have to be escaped here.
 */
const fetchSample = (apiHost: string): string => `const token = '<token>';

const response = await fetch('${apiHost}/v2/chat/bot/' + token + '/sendMessage', {
  method: 'POST',
  headers: { 'Content-Type': 'application/json' },
  body: JSON.stringify({
    chatId: 123,
    body: 'Привет из JavaScript!',
    inlineKeyboard: [[{ text: 'Проверить связь', data: 'ping' }]],
    attachments: [{ kind: 'photo', url: 'https://example.com/photo.jpg', name: 'photo.jpg' }],
  }),
});

// В ответе — message и chat.
console.log(response.status, await response.json());`;

/**
 * `json=` encodes the body and sets the content type, so the sample needs no header. The timeout
 * is in seconds; without one, requests would wait with no limit.
 */
const pythonSample = (apiHost: string): string => `import requests

token = "<token>"

response = requests.post(
    "${apiHost}/v2/chat/bot/" + token + "/sendMessage",
    json={
        "chatId": 123,
        "body": "Привет из Python!",
        "inlineKeyboard": [[{"text": "Проверить связь", "data": "ping"}]],
        "attachments": [{"kind": "photo", "url": "https://example.com/photo.jpg", "name": "photo.jpg"}],
    },
    timeout=10,
)

print(response.status_code, response.json())`;

/**
 * A `$` is filled in only before `{`, so PHP variables such as `$token` pass through this template
 * unchanged. CURLOPT_RETURNTRANSFER makes curl_exec return the answer, which `echo` then prints.
 */
const phpSample = (apiHost: string): string => `<?php
$token = '<token>';

$request = curl_init('${apiHost}/v2/chat/bot/' . $token . '/sendMessage');
curl_setopt_array($request, [
    CURLOPT_POST => true,
    CURLOPT_RETURNTRANSFER => true,
    CURLOPT_HTTPHEADER => ['Content-Type: application/json'],
    CURLOPT_POSTFIELDS => json_encode(['chatId' => 123, 'text' => 'Привет из PHP!']),
]);

echo curl_exec($request);`;

/**
 * The handler accepts a message either bare, as in INCOMING_MESSAGE, or wrapped in `message`. It
 * answers the webhook before it calls sendMessage, so the caller does not wait for that second
 * request. `express.json()` has to be registered before the route, or `req.body` would not be
 * parsed.
 */
const webhookSample = (apiHost: string): string => `import express from 'express';

const token = '<token>';
const secret = process.env.TALCHAT_BOT_WEBHOOK_SECRET;
const app = express();
app.use(express.json());

app.post('/bot/webhook', async (req, res) => {
  // Без заданного секрета обработчик не принимает ничего.
  if (!secret || req.get('X-Chat-Secret') !== secret) return res.sendStatus(403);

  const message = req.body.message ?? req.body;
  res.json({ ok: true });

  if (message.text === '/start') {
    await fetch('${apiHost}/v2/chat/bot/' + token + '/sendMessage', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ chatId: message.chatId, body: 'Здравствуйте! Чем помочь?' }),
    });
  }
});

app.listen(process.env.PORT ?? 8080);`;
