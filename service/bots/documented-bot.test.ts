import { type ChildProcess, spawn } from 'node:child_process';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { botApiSamples } from '../../src/bots/bot-api-samples.ts';
import { expressBot } from '../../src/bots/express-bot.ts';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

/** The part of Express that the documented bot uses. */
const EXPRESS = `
import { createServer } from 'node:http';
const express = () => {
  const routers = [];
  const app = {
    use: (router) => (routers.push(router), app),
    listen: (port, ready) => createServer(async (req, res) => {
      const text = (await req.toArray()).join('');
      req.body = text ? JSON.parse(text) : undefined;
      req.get = (name) => req.headers[name.toLowerCase()];
      res.status = (code) => ((res.statusCode = code), res);
      res.json = (value) => res.end(JSON.stringify(value));
      const handle = routers.map((router) => router.routes[req.method + ' ' + req.url]).find(Boolean);
      return handle ? handle(req, res) : res.status(404).end();
    }).listen(port, ready),
  };
  return app;
};
express.json = () => undefined;
express.Router = () => {
  const routes = {};
  const on = (method) => (path, handle) => void (routes[method + ' ' + path] = handle);
  return { routes, use: () => undefined, get: on('GET'), post: on('POST') };
};
export default express;
`;

/**
 * Port 0 lets the system choose a free port. Printing it is how `startBot` learns it, so nothing
 * else may be printed before.
 */
const MAIN = `
import express from 'express';
import { botRouter } from './bot.mjs';
const server = express().use(botRouter).listen(0, '127.0.0.1');
server.on('listening', () => console.log(server.address().port));
`;

let service: TestService;
let owner: TestClient;
let anna: TestClient;
let folder: string;
let bot: ChildProcess | undefined;

beforeAll(async () => {
  // Has to hold for the whole run, because the setting is read on each webhook call and the bot
  // listens on 127.0.0.1.
  vi.stubEnv('LOCAL_BOTS', '1');
  service = await startTestService();
  [owner, anna] = await Promise.all([service.join('owner'), service.join('anna')]);
  folder = await mkdtemp(join(tmpdir(), 'bot-'));
});
afterAll(async () => {
  // Undefined if the setup failed before the bot was started. It is stopped before the folder is
  // removed, as that is its working directory.
  bot?.kill();
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true, force: true });
  await service.close();
});

it('works as in the documentation: it handles commands and buttons, and ignores strangers', async () => {
  const { token } = await owner.call('POST /bots', { name: 'Пример', username: 'example' });
  const port = await startBot(String(token));
  const address = `http://127.0.0.1:${port}/test/webhook`;
  await owner.call('POST /bots/example/webhook', { webhookUrl: address, secret: 'letmein' });

  const { chat } = await anna.call('POST /bots/example/join');
  const say = (body: string) => anna.call(`POST /chats/${chat.id}/messages`, { body });
  const answer = async () => (await anna.event('message:new', ({ message }) => 'senderBotId' in message)).message;

  await say('/start');
  const greeting = await answer();
  expect(greeting.inlineKeyboard?.flat()).toHaveLength(3);
  // The first value is the data of a button of the greeting, the second a part of the expected
  // answer.
  for (const [data, reply] of [
    ['ping', 'pong'],
    ['help', '/start — приветствие'],
  ]) {
    await anna.call(`POST /messages/${greeting.id}/buttons`, { data });
    expect((await answer()).body).toContain(reply);
  }
  await say('/buttons');
  expect((await answer()).inlineKeyboard?.flat().map(({ text }) => text)).toEqual(['Да', 'Нет', 'Помощь']);
  const { message: asked } = await say('/reply');
  expect((await answer()).replyPreview).toMatchObject({ id: asked.id });
  await say('Привет');
  expect((await answer()).body).toBe('Вы написали: Привет');

  // Goes straight to the bot and past the service, so the 403 is the bot's own reaction to a wrong
  // secret.
  const stranger = await fetch(address, { method: 'POST', body: '{}', headers: { 'X-Chat-Secret': 'guess' } });
  expect(stranger.status).toBe(403);

  const { requests, attachments } = botApiSamples(service.url);
  // If the sample is missing, parsing the empty string throws and the test fails instead of
  // skipping it.
  const body = JSON.parse(requests[1]?.code ?? '') as object;
  const album = JSON.parse(attachments[1]?.code ?? '') as object;
  for (const sample of [{ ...body, replyToId: asked.id }, album]) {
    // `chatId` comes last to replace the one in the sample. Anna doesn't own the bot; the token in
    // the path is what entitles the request.
    const sent = await anna.fetch(`POST /bot/${String(token)}/sendMessage`, { ...sample, chatId: chat.id });
    expect(sent.status).toBe(200);
  }
});

async function startBot(token: string): Promise<number> {
  // Node looks for packages in `node_modules` next to the importing file, so the bot's `import` of
  // Express finds this copy.
  const express = join(folder, 'node_modules/express');
  await mkdir(express, { recursive: true });
  await writeFile(join(express, 'package.json'), '{ "type": "module", "main": "index.js" }');
  await writeFile(join(express, 'index.js'), EXPRESS);
  await writeFile(join(folder, 'bot.mjs'), expressBot(service.url));
  await writeFile(join(folder, 'main.mjs'), MAIN);
  // Replaces the environment instead of extending it, so the bot sees only these variables. The
  // secret must equal the one registered with the webhook.
  const env = { PATH: process.env.PATH, TALCHAT_BOT_TOKEN: token, TALCHAT_BOT_WEBHOOK_SECRET: 'letmein' };
  // The output is piped to read the port, while errors go straight to the output of the test run.
  const started = spawn(process.execPath, ['main.mjs'], { cwd: folder, env, stdio: ['ignore', 'pipe', 'inherit'] });
  bot = started;
  return new Promise((resolve, reject) => {
    // The first output is the port followed by a line break, which `Number` ignores. Once it has
    // arrived, the later exit no longer affects the promise.
    started.stdout.once('data', (text) => resolve(Number(text)));
    started.once('exit', () => reject(new Error('the bot did not start')));
  });
}
