import { startService } from './server.ts';

const port = Number(process.env.PORT ?? 3000);
const running = await startService({
  port,
  host: process.env.HOST,
  dataDir: process.env.DATA_DIR ?? '.data',
  distDir: process.env.DIST_DIR ?? 'dist',
  control: process.env.SERVICE_CONTROL === '1',
});

console.log('Местный сервис для разработки и проверки: не для настоящих данных.');
console.log(`Таво.Чат: ${running.url}`);
const accounts = [...running.service.users.values()].filter((user) => user.settings.demo !== false);
console.log(`Учебные аккаунты: ${accounts.map((user) => `${user.username} (@${user.login})`).join(', ')}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void running.close().then(() => process.exit(0)));
}
