/*
 * Starts the service with settings from the environment, prints its address and the demo accounts,
 * and adds sample activity unless SERVICE_CONTROL is "1". On a stop signal it halts that activity
 * before closing the service.
 */
import { celebrateToday, startCompanion } from './demo/companion.ts';
import { postNews } from './demo/news.ts';
import { startService } from './server.ts';

const port = Number(process.env.PORT ?? 3000);
const control = process.env.SERVICE_CONTROL === '1';
const running = await startService({
  port,
  host: process.env.HOST,
  storagePort: Number(process.env.STORAGE_PORT ?? 0),
  dataDir: process.env.DATA_DIR ?? '.data',
  distDir: process.env.DIST_DIR ?? 'dist',
  control,
});

console.log('Местный сервис для разработки и проверки: не для настоящих данных.');
console.log(`Таво.Чат: ${process.env.PAGE_URL ?? running.url}`);
const accounts = [...running.service.users.values()].filter((user) => user.settings.demo !== false);
console.log(`Учебные аккаунты: ${accounts.map((user) => `${user.username} (@${user.login})`).join(', ')}`);

if (!control) {
  celebrateToday(running);
  await postNews(running);
}
// In tests, only the test itself may write.
const stopCompanion = control ? undefined : startCompanion(running);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  // The handler runs once per signal, so a second Ctrl+C is no longer caught here and need not
  // wait for close().
  process.once(signal, () => {
    stopCompanion?.();
    void running.close().then(() => process.exit(0));
  });
}
