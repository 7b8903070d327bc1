/*
 * Puts together a help page from fixed text and generated code samples. The rules come first in
 * one card, then four cards of samples: requests, attachments, updates and a complete bot. All
 * samples are built from the same `DIRECT_API`, so a change of that address reaches each of them.
 * The page loads nothing and keeps no state.
 */
import { DIRECT_API } from '../config';
import { Card } from '../ui/controls/Card';
import { Subpage } from '../ui/layers/Subpage';
import { botApiSamples, type Sample } from './bot-api-samples';
import { expressBot } from './express-bot';
import { CodeSample } from './CodeSample';
import styles from './BotApiDocs.module.css';

/** Teaches the owner of a bot how to drive it from a server. */
export function BotApiDocs({ onBack }: { onBack: () => void }) {
  const { requests, attachments, updates } = botApiSamples(DIRECT_API);
  return (
    <Subpage wide title="Документация Bot API" subtitle="инструкция от А до Я" onBack={onBack}>
      <div className={styles.page}>
        <Card>
          <div className={styles.prose} data-selectable-text>
            <FirstSteps />
            <WebhookRules />
            <RequestRules />
            <p>
              Ниже — готовые примеры. Замените в них адреса файлов и сайтов на свои: они должны открываться по HTTPS без
              входа в аккаунт.
            </p>
          </div>
        </Card>
        <Samples list={requests} />
        <Samples list={attachments} />
        <Samples list={updates} />
        <Samples list={[{ title: 'Полный пример Express-бота', code: expressBot(DIRECT_API) }]} />
      </div>
    </Subpage>
  );
}

/**
 * Draws one card per list. The title serves as the key, so titles must differ within a list,
 * though two lists may share one. The complete bot is passed as a list of one entry to get the
 * same frame.
 */
const Samples = ({ list }: { list: readonly Sample[] }) => (
  <Card>
    {list.map((sample) => (
      <CodeSample key={sample.title} {...sample} />
    ))}
  </Card>
);

/**
 * The placeholder for the token is written as a string in braces, because JSX would read the bare
 * angle brackets as a tag.
 */
const FirstSteps = () => (
  <>
    <h3>Начало работы</h3>
    <ul>
      <li>Создайте бота в разделе «Мои боты»: понадобятся имя и username.</li>
      <li>
        Скопируйте токен в настройках бота и подставьте его в адрес API вместо <code>{'<token>'}</code>.
      </li>
      <li>Храните токен на сервере, в переменной окружения. Если он попал к посторонним, перегенерируйте его.</li>
      <li>Чтобы бот мог писать человеку, тот должен открыть чат с ботом и запустить его.</li>
      <li>Номера чатов и сообщений берите из входящих обновлений: имя пользователя их не заменяет.</li>
      <li>Чтобы публиковать в канале, сделайте бота его администратором и укажите номер канала.</li>
    </ul>
  </>
);

/**
 * The header names here are plain text that bot owners copy into their handlers. They have to
 * match what the service really sends, and nothing in this component checks that.
 */
const WebhookRules = () => (
  <>
    <h3>Webhook и обработка обновлений</h3>
    <ul>
      <li>Укажите в настройках бота публичный HTTPS-адрес обработчика и секрет.</li>
      <li>
        Обработчик принимает POST-запросы с JSON. Сначала сверьте секрет в заголовке <code>X-Chat-Secret</code> и только
        потом читайте запрос.
      </li>
      <li>
        Username бота приходит в заголовке <code>X-Chat-Bot</code>: один обработчик может обслуживать нескольких ботов.
      </li>
      <li>Сразу отвечайте успешным статусом, а долгую работу передавайте в очередь.</li>
      <li>Фото, видео и файлы приходят адресами внутри JSON, а не загрузкой формы.</li>
    </ul>
  </>
);

/**
 * The closing warning matters because a network error does not tell whether the request arrived:
 * the answer may have been lost after the message was sent, and a repeat would then send it twice.
 */
const RequestRules = () => (
  <>
    <h3>Запросы и ошибки</h3>
    <p>
      Отправляйте запросы в JSON с заголовком <code>Content-Type: application/json</code> и проверяйте и статус, и тело
      ответа.
    </p>
    <ul>
      <li>
        <code>400</code> — исправьте параметры запроса.
      </li>
      <li>
        <code>401</code> — проверьте токен.
      </li>
      <li>
        <code>403</code> — проверьте, есть ли у бота доступ к чату.
      </li>
      <li>
        <code>404</code> — проверьте номер чата или сообщения.
      </li>
    </ul>
    <p>После сетевой ошибки не повторяйте отправку вслепую: сообщение могло дойти и придёт дважды.</p>
  </>
);
