/*
 * Gives the demo some life after it has started: one function sets a birthday, the other runs Анна
 * as a client that connects to the service over its own socket. Events from the socket lead to
 * write, which waits, marks the chat as read, shows typing and sends the answer through the same
 * requests a device would use. Before it acts, it checks that no other connection of hers is open.
 * The returned function ends the connection and its session.
 */
import { io } from 'socket.io-client';
import { isRecord } from '../http/read.ts';
import type { RunningService } from '../server.ts';

const DEVICE = 'Учебный собеседник';
const PICK_UP_MS = 5000;
const PING_MS = 50_000;

/** This message is sent only once, even after a restart. */
const GREETING_ID = 'companion-greeting';
const GREETING = 'Там ещё цапля есть, вечером покажу целую серию. Как дела в мастерской?';
const TO_CALLS = 'Тут ветер такой, что ничего не слышно. Напиши лучше!';
const TO_QUESTIONS = ['Конечно!', 'Думаю, да. Давай проверим вечером', 'Хороший вопрос. Спроси ещё раз после чая 🙂'];
const TO_PICTURES = ['Красота!', 'Ого, это где?', 'Сохранила себе'];
const TO_WORDS = [
  'Поняла тебя',
  'Звучит как план',
  'Я на озере, связь то есть, то нет. Но я читаю!',
  'Договорились 👌',
];

/** Gives Игорь a birthday today, so that the demo shows one. */
export function celebrateToday({ service }: RunningService): void {
  // Changes the user row in place. Months count from 0 and both parts need two digits, so 5 March
  // gives 1988-03-05.
  const igor = [...service.users.values()].find(({ login }) => login === 'igor');
  const now = new Date();
  const twoDigits = (part: number) => String(part).padStart(2, '0');
  if (igor) igor.birthDate = `1988-${twoDigits(now.getMonth() + 1)}-${twoDigits(now.getDate())}`;
}

/**
 * Keeps Анна online, so that a single visitor finds somebody who reads, types and answers. She is connected like a
 * normal device, and stops when a person signs in as her.
 */
export function startCompanion({ service, url }: RunningService): () => void {
  const find = (login: string) => [...service.users.values()].find((user) => user.login === login);
  const [anna, lev] = [find('anna'), find('olshansky')];
  // The caller still gets a function to call when stopping, even if one of the two is missing.
  if (!anna || !lev) return () => {};

  // Ends sessions left by an earlier run, recognised by the device name. Otherwise another one
  // would be added at each start.
  for (const old of service.sessions.ofUser(anna.id)) if (old.transport === DEVICE) service.sessions.end(old.id);
  const { token, session } = service.sessions.start(anna.id, { transport: DEVICE });
  const socket = io(url, { path: '/v2/chat/socket.io', auth: { token }, transports: ['websocket'] });
  // One counter for all chats, so answers take turns. The first message has said = 1 and gets the
  // second entry of its list.
  let said = 0;

  // A waiting pause does not keep the process alive.
  const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms).unref());
  // A failed request gives undefined instead of an error, so write can run without anyone awaiting
  // it.
  const call = (path: string, body: object) =>
    socket.emitWithAck('api:request', { method: 'POST', path, body }).catch(() => undefined); // the service is stopping
  // Her own socket is the one connection. A second one means that somebody signed in as her.
  const isAlone = () => service.hub.connectionsOf(anna.id).length === 1;

  // Takes about 4.3 seconds plus the requests: 1200 ms before reading, 600 before typing and 2500
  // of typing. The check for company happens once, after the first pause.
  const write = async (chatId: number, body: string, clientId: string) => {
    await pause(1200);
    if (!isAlone()) return;
    await call(`/chats/${chatId}/read`, { messageId: 0 });
    await pause(600);
    socket.emit('typing:start', { chatId });
    await pause(2500);
    socket.emit('typing:stop', { chatId });
    await call(`/chats/${chatId}/messages`, { body, clientId });
  };

  socket.on('connect', () => socket.emit('presence:active'));
  const pings = setInterval(() => socket.emit('presence:ping'), PING_MS).unref();

  // Greets Лев when he comes online. The greeting is sent with a fixed clientId, and looking up
  // that same id shows whether it was sent before.
  socket.on('presence:online', ({ userId }: { userId: number }) => {
    const chat = service.chats
      .membershipsOf(lev.id)
      .map(({ chatId }) => service.chats.chat(chatId))
      .find((one) => one?.type === 'private' && service.chats.member(one.id, anna.id));
    const isGreeted = service.chats.sentAs(anna.id, GREETING_ID) !== undefined;
    if (userId === lev.id && chat && !isGreeted) void write(chat.id, GREETING, GREETING_ID);
  });

  socket.on('message:new', ({ message, chat }: { message: Record<string, unknown>; chat: Record<string, unknown> }) => {
    // Her own messages must be left out, or she would answer herself without end.
    const isForHer = chat.type === 'private' && isRecord(message.sender) && message.senderId !== anna.id;
    if (!isForHer || String(message.clientId).startsWith('friendreq:')) return;
    said += 1;
    const answer = answerTo(String(message.body), Array.isArray(message.attachments) && message.attachments.length > 0);
    void write(Number(chat.id), answer[said % answer.length] ?? '', `companion-${String(message.id)}`);
  });

  // Анна refuses calls and writes a message instead.
  socket.on('call:incoming', async ({ callId, chatId }: { callId: string; chatId: number }) => {
    // Lets the call ring for five seconds. A person who signs in as her meanwhile can take it.
    await pause(PICK_UP_MS);
    if (!isAlone()) return;
    socket.emit('call:reject', { callId, reason: 'declined' });
    void write(chatId, TO_CALLS, `companion-${callId}`);
  });

  return () => {
    clearInterval(pings);
    socket.disconnect();
    service.sessions.end(session.id);
  };
}

/**
 * A picture wins over a question: "Где это?" with an attachment gets an answer from TO_PICTURES.
 */
function answerTo(body: string, hasPicture: boolean): string[] {
  if (hasPicture) return TO_PICTURES;
  return body.includes('?') ? TO_QUESTIONS : TO_WORDS;
}
