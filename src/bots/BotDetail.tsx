/*
 * Shows one bot in two columns of cards and keeps a working copy of it. The cards for profile,
 * access, token and webhook report changed fields through `change`, which merges them into that
 * copy, so the title and the other cards follow at once. The commands card is given only the
 * username and reports nothing back. Going back hands the merged copy to the parent, while
 * deletion only signals that it has succeeded.
 */
import { useMutation } from '@tanstack/react-query';
import { useState } from 'react';
import { toastRefusal } from '../ui/layers/refusals';
import { Btn } from '../ui/controls/Btn';
import { Card, CardColumns } from '../ui/controls/Card';
import { Subpage } from '../ui/layers/Subpage';
import { LinkRow } from '../ui/controls/Rows';
import { confirmAction } from '../ui/layers/confirm-action';
import { BotAccessCard } from './BotAccessCard';
import { BotCommandsCard } from './BotCommandsCard';
import { BotPicture } from './BotPicture';
import { BotProfileForm } from './BotProfileForm';
import { BotTokenCard } from './BotTokenCard';
import { BotWebhookCard } from './BotWebhookCard';
import { type Bot, deleteBot } from './bots-api';
import styles from './Bots.module.css';

interface BotDetailProps {
  /** The bot as the list has loaded it. */
  bot: Bot;
  /** Called with the changed bot. */
  onBack: (bot: Bot) => void;
  onDeleted: () => void;
  onOpenChat: (bot: Bot) => void;
}

/** Everything that the owner of a bot can do with it. */
export function BotDetail({ bot: listed, onBack, onDeleted, onOpenChat }: BotDetailProps) {
  // `listed` is read on the first render only; later values of the prop do not reach this state.
  // To show another bot, the parent must mount the component anew, for example with a key made
  // from the bot's id.
  const [bot, setBot] = useState(listed);
  // Merges into the latest state, not into the bot of this render. If a new token and a saved
  // webhook arrive close together, neither overwrites the other.
  const change = (fields: Partial<Bot>) => setBot((known) => ({ ...known, ...fields }));
  return (
    <Subpage wide title={bot.name} subtitle={`@${bot.username}`} onBack={() => onBack(bot)}>
      <CardColumns>
        <div>
          <HeadCard bot={bot} onChange={change} />
          <BotAccessCard bot={bot} onChange={change} />
          <BotTokenCard username={bot.username} token={bot.token} onChange={(token) => change({ token })} />
        </div>
        <div>
          <BotWebhookCard
            username={bot.username}
            webhookUrl={bot.webhookUrl}
            onSaved={(webhookUrl) => change({ webhookUrl })}
          />
          <BotCommandsCard username={bot.username} />
          {bot.chatId && (
            <Card>
              <LinkRow
                icon="chat"
                title="Открыть чат с ботом"
                note={`Перейти в диалог @${bot.username}`}
                onClick={() => onOpenChat(bot)}
              />
            </Card>
          )}
          <DeleteButton username={bot.username} onDeleted={onDeleted} />
        </div>
      </CardColumns>
    </Subpage>
  );
}

function HeadCard({ bot, onChange }: { bot: Bot; onChange: (bot: Partial<Bot>) => void }) {
  // The form is mounted only while this is true, so "Отмена" here unmounts it together with the
  // state it holds.
  const [isEditing, setEditing] = useState(false);
  return (
    <Card>
      <div className={styles.part}>
        <div className={styles.head}>
          <BotPicture bot={bot} size={64} />
          <div>
            <b>{bot.name}</b>
            <p>@{bot.username}</p>
            {bot.description && <p>{bot.description}</p>}
          </div>
        </div>
        <Btn size="sm" variant="soft" icon={isEditing ? undefined : 'edit'} onClick={() => setEditing(!isEditing)}>
          {isEditing ? 'Отмена' : 'Редактировать профиль'}
        </Btn>
      </div>
      {isEditing && <BotProfileForm bot={bot} onSaved={onChange} onClose={() => setEditing(false)} />}
    </Card>
  );
}

function DeleteButton({ username, onDeleted }: { username: string; onDeleted: () => void }) {
  // The callbacks belong to the hook, not to the `mutate` call, so they run even if the user
  // leaves this view before the service answers. The parent must therefore expect a late
  // `onDeleted`.
  const deletion = useMutation({
    mutationFn: () => deleteBot(username),
    onSuccess: onDeleted,
    onError: (error) => toastRefusal('Не удалось удалить бота', error),
  });
  const handleDelete = async () => {
    if (await confirmAction(`Удалить бота @${username}? Это действие необратимо.`)) deletion.mutate();
  };
  return (
    <Btn
      variant="secondary"
      icon="trash"
      className={styles.danger}
      disabled={deletion.isPending}
      onClick={() => void handleDelete()}
    >
      {deletion.isPending ? 'Удаление…' : 'Удалить бота'}
    </Btn>
  );
}
