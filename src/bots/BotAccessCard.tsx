/*
 * Shows two switches that change a bot through the service, and an invite link while the bot is
 * private. The card keeps no copy of the bot: each change goes to the parent through `onChange`
 * before the request starts, and comes back as a new `bot`. When a request fails, the handler
 * sends the opposite value and shows a message. A switch is disabled while its own request runs,
 * so two changes of the same field cannot overlap.
 */
import { useMutation } from '@tanstack/react-query';
import { toastRefusal } from '../ui/layers/refusals';
import { createInviteLink } from '../group-settings/invite-links-api';
import { Btn } from '../ui/controls/Btn';
import { Card } from '../ui/controls/Card';
import { SwitchRow } from '../ui/controls/Rows';
import { useCopying } from '../ui/hooks/use-copying';
import { confirmAction } from '../ui/layers/confirm-action';
import { type Bot, setBotEnabled, updateBot } from './bots-api';
import styles from './Bots.module.css';

const COPIED_MS = 1800;

interface BotAccessCardProps {
  bot: Bot;
  /**
   * Gets only the fields that changed, so the parent has to merge them into its bot.
   */
  onChange: (fields: Partial<Bot>) => void;
}

/** Turns the bot on or off, and sets who may start it. */
export function BotAccessCard({ bot, onChange }: BotAccessCardProps) {
  const { username, enabled, isPrivate, chatId } = bot;
  const activity = useMutation({
    mutationFn: (isOn: boolean) => setBotEnabled(username, isOn),
    onMutate: (isOn) => onChange({ enabled: isOn }),
    onError: (error, isOn) => {
      // A switch reports the opposite of what it showed, so negating the wanted value restores the
      // old one.
      onChange({ enabled: !isOn });
      toastRefusal(isOn ? 'Не удалось включить бота' : 'Не удалось выключить бота', error);
    },
  });
  const privacy = useMutation({
    mutationFn: (privateAccess: boolean) => updateBot(username, { privateAccess }),
    onMutate: (privateAccess) => onChange({ isPrivate: privateAccess }),
    // The answer of the service replaces the guess. If it brings no chat id, the known one stays,
    // since the invite link is shown only with one.
    onSuccess: (saved) => onChange({ isPrivate: saved.isPrivate, chatId: saved.chatId ?? chatId }),
    onError: (error, privateAccess) => {
      onChange({ isPrivate: !privateAccess });
      toastRefusal('Не удалось изменить доступ к боту', error);
    },
  });

  const handleActivity = async (isOn: boolean) => {
    // Turning on skips the question. After a refusal nothing has been sent or changed, so there is
    // nothing to take back.
    const isMeant = isOn || (await confirmAction('Выключить бота? Он станет недоступен всем пользователям.'));
    if (isMeant) activity.mutate(isOn);
  };
  return (
    <Card>
      <SwitchRow
        icon="power"
        tone="green"
        title="Бот активен"
        note="Принимает сообщения и команды"
        on={enabled}
        disabled={activity.isPending}
        onChange={(isOn) => void handleActivity(isOn)}
      />
      <SwitchRow
        icon="lock"
        tone="purple"
        title="Частный бот"
        note="/c ссылка не запускает бота, нужен invite"
        on={isPrivate}
        disabled={privacy.isPending}
        onChange={(isOn) => privacy.mutate(isOn)}
      />
      {isPrivate && chatId && <InviteLink chatId={chatId} />}
    </Card>
  );
}

function InviteLink({ chatId }: { chatId: string }) {
  // The link lives only in the result of this mutation. A new request clears the result, so the
  // old link disappears and copying is disabled until the next one arrives. Making the bot public
  // removes this component, and the link with it.
  const invite = useMutation({
    mutationFn: () => createInviteLink(chatId),
    onError: (error) => toastRefusal('Не удалось создать ссылку', error),
  });
  const [isCopied, copy] = useCopying(COPIED_MS);
  const link = invite.data?.url ?? '';
  const action = link ? 'Новая ссылка' : 'Сгенерировать';
  return (
    <div className={styles.invite}>
      <b>Invite-ссылка</b>
      <p className={styles.note}>Открывает частного бота для приглашённых пользователей</p>
      {link && (
        <p className={styles.code} data-selectable-text>
          {link}
        </p>
      )}
      <div className={styles.buttons}>
        <Btn size="sm" variant="secondary" disabled={invite.isPending} onClick={() => invite.mutate()}>
          {invite.isPending ? 'Генерация…' : action}
        </Btn>
        <Btn size="sm" variant="soft" disabled={!link} onClick={() => copy(link)}>
          {isCopied ? 'Скопировано' : 'Копировать'}
        </Btn>
      </div>
    </div>
  );
}
