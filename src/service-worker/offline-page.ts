/** Shown instead of pages that cannot be loaded. Needs no other files, and reloads when the network is back. */
export const OFFLINE_HTML = `<!doctype html>
<html lang="ru">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover" />
    <title>Нет соединения · Таво.Чат</title>
    <style>
      :root { color-scheme: light dark; }
      body {
        min-height: 100dvh; margin: 0; padding: 24px; box-sizing: border-box;
        display: grid; place-content: center; text-align: center;
        font: 16px/1.5 system-ui, sans-serif;
        color: light-dark(#17162f, #eceef5); background: light-dark(#eff2f9, #0f1115);
      }
      h1 { margin: 0 0 8px; font-size: 22px; line-height: 1.3; }
      p { max-width: 24em; margin: 0; color: light-dark(#5a6279, #9aa3b6); text-wrap: balance; }
    </style>
  </head>
  <body>
    <main>
      <h1>Нет соединения</h1>
      <p>Проверьте интернет — Таво.Чат продолжит работу, как только связь вернётся.</p>
    </main>
    <script>
      const theme = localStorage.getItem('chat-theme');
      if (theme === 'light' || theme === 'dark') document.documentElement.style.colorScheme = theme;
      const tryAgain = () =>
        fetch('/favicon.ico', { method: 'HEAD', cache: 'no-store' }).then(() => location.reload(), () => {});
      addEventListener('online', tryAgain);
      setInterval(tryAgain, 5000);
    </script>
  </body>
</html>
`;
