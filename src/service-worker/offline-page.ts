/** Shown for any page that the network does not bring. It needs nothing else, and leaves as soon as it can. */
export const OFFLINE_HTML = `<!doctype html>
<html lang="ru">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover" />
    <meta name="color-scheme" content="light dark" />
    <title>Нет соединения · Таво.Чат</title>
    <style>
      body {
        min-height: 100dvh; margin: 0; padding: 24px; box-sizing: border-box;
        display: grid; place-content: center; text-align: center;
        font: 16px/1.5 system-ui, sans-serif; color: #17212b; background: #f4f6f8;
      }
      h1 { margin: 0 0 8px; font-size: 22px; line-height: 1.3; }
      p { max-width: 22em; margin: 0; color: #5f6f7d; }
      @media (prefers-color-scheme: dark) {
        body { color: #f2f5f7; background: #10171e; }
        p { color: #97a5b1; }
      }
    </style>
  </head>
  <body>
    <main>
      <h1>Нет соединения</h1>
      <p>Проверьте интернет — Таво.Чат продолжит работу, как только связь вернётся.</p>
    </main>
    <script>
      const tryAgain = () => fetch('/favicon.ico', { method: 'HEAD', cache: 'no-store' }).then(() => location.reload(), () => {});
      addEventListener('online', tryAgain);
      setInterval(tryAgain, 5000);
    </script>
  </body>
</html>
`;
