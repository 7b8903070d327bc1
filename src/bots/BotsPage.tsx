/*
 * Switches between the bot documentation, one opened bot, and the list with its form for new bots.
 * The list lives in the query cache, while an opened bot is a separate copy that may carry a
 * token. Leaving or deleting that bot goes through `closeBot`, which corrects the cached list at
 * once and then fetches it again. Bots put into the cache here lose their token first.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { ownKey, queryClient } from '../core/api/query-client';
import { Btn } from '../ui/controls/Btn';
import { Card, CardColumns } from '../ui/controls/Card';
import { Notice, QueryNotice } from '../ui/controls/Notice';
import { LinkRow } from '../ui/controls/Rows';
import { leavePage } from '../ui/layers/uncover-panes';
import { BotApiDocs } from './BotApiDocs';
import { BotDetail } from './BotDetail';
import { BotPicture } from './BotPicture';
import { type Bot, listBots } from './bots-api';
import { NewBotForm } from './NewBotForm';
import { openBotChat } from './open-bot-chat';
import styles from './Bots.module.css';

/** The user's own bots, and how to program one. */
export function BotsPage() {
  const bots = useQuery({ queryKey: botsKey(), queryFn: ({ signal }) => listBots(signal), staleTime: 0 });
  const [isReading, setReading] = useState(false);
  const [opened, setOpened] = useState<Bot | null>(null);
  const [isCreating, setCreating] = useState(false);

  // `closed` is the bot that the event is about, which need not be the one on screen. If bot 1 is
  // deleted while bot 2 is open, bot 1 leaves the list and bot 2 stays open.
  const closeBot = (closed: Bot, change: (listed: Bot[]) => Bot[]) => {
    // If the list has not loaded yet, the updater returns undefined and the cache is left alone.
    queryClient.setQueryData<Bot[]>(botsKey(), (known) => known && change(known));
    // During a slow deletion, the user may have opened another bot.
    setOpened((shown) => (shown?.id === closed.id ? null : shown));
    void bots.refetch();
  };
  // Puts the new bot first and drops an entry with the same id, so a bot that a refetch has
  // already brought is not listed twice. It starts from an empty list if none has loaded.
  const addToList = (bot: Bot) =>
    queryClient.setQueryData<Bot[]>(botsKey(), (known = []) => [
      withoutToken(bot),
      ...known.filter(({ id }) => id !== bot.id),
    ]);
  const openCreated = (bot: Bot) => {
    setCreating(false);
    setOpened(bot);
  };

  if (isReading) return <BotApiDocs onBack={() => setReading(false)} />;
  // The key gives each bot its own BotDetail, whose state is read from the prop only when it
  // mounts.
  if (opened) {
    return (
      <BotDetail
        key={opened.id}
        bot={opened}
        onBack={(bot) => closeBot(bot, (listed) => listed.map((one) => (one.id === bot.id ? withoutToken(bot) : one)))}
        onDeleted={() => closeBot(opened, (listed) => listed.filter(({ id }) => id !== opened.id))}
        onOpenChat={(bot) => void leavePage(() => openBotChat(bot))}
      />
    );
  }
  // False while the list is loading or has failed, since `undefined` is not 0. The notice for an
  // empty list thus appears only after a real answer.
  const isEmpty = bots.data?.length === 0;
  return (
    <CardColumns>
      <div>
        <Card>
          <LinkRow
            icon="info"
            title="Документация и примеры"
            note="Руководство по API и примеры работы с ботами"
            onClick={() => void leavePage(() => setReading(true))}
          />
        </Card>
        {isCreating ? (
          <NewBotForm onCancel={() => setCreating(false)} onCreated={addToList} onOpen={openCreated} />
        ) : (
          <Btn icon="plus" onClick={() => setCreating(true)}>
            Создать бота
          </Btn>
        )}
      </div>
      {!(isEmpty && isCreating) && (
        <Card>
          {!bots.data && <QueryNotice query={bots} failure="Не удалось загрузить ботов" />}
          {isEmpty && <Notice state="empty" title="У вас пока нет ботов. Создайте первого!" />}
          {bots.data?.map((bot) => (
            <LinkRow
              key={bot.id}
              name={bot.username}
              icon={<BotPicture bot={bot} size={40} />}
              title={bot.name}
              note={
                <>
                  @{bot.username} · {bot.enabled ? <span className={styles.active}>активен</span> : 'выключен'}
                </>
              }
              onClick={() => void leavePage(() => setOpened(bot))}
            />
          ))}
        </Card>
      )}
    </CardColumns>
  );
}

const botsKey = () => ownKey('bots');

/** Tokens must not stay in the cached list. */
const withoutToken = ({ token: _token, ...bot }: Bot): Bot => bot;
