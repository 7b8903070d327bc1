/*
 * Edits the webhook address and its secret as a draft over the saved address. Submitting sends the
 * typed fields through `saves.take`; on success the parent learns the address and the draft is
 * settled with what was sent. The stored secret is not shown, so its field starts empty.
 */
import { useMutation } from '@tanstack/react-query';
import { toastRefusal } from '../ui/layers/refusals';
import { saves } from '../core/api/save-over';
import { isSameData } from '../core/text/same-data';
import { useDraft } from '../profile/editor/use-draft';
import { Btn } from '../ui/controls/Btn';
import { Card, CardForm } from '../ui/controls/Card';
import { Input } from '../ui/controls/Input';
import { getBot, setBotWebhook } from './bots-api';
import styles from './Bots.module.css';

interface BotWebhookCardProps {
  username: string;
  /** The saved address. */
  webhookUrl: string;
  onSaved: (webhookUrl: string) => void;
}

/** The address of the owner's server, which receives the messages to the bot. */
export function BotWebhookCard({ username, webhookUrl, onSaved }: BotWebhookCardProps) {
  const saving = useMutation({
    // `address` is undefined when the user has not typed one, which differs from an empty string:
    // `??` keeps an empty address, which turns the webhook off, and asks the service only for
    // undefined.
    mutationFn: ({ address: typedAddress, secret = '' }: { address?: string; secret?: string }) =>
      saves.take([`webhook of ${username}`], async () => {
        // With a new secret alone, the address must stay as another device may have changed it.
        const address = typedAddress ?? (await getBot(username)).webhookUrl;
        await setBotWebhook(username, address, secret);
        return { address, secret };
      }),
    onSuccess: (saved) => {
      onSaved(saved.address);
      // The next save must not send this secret again: another device may have changed it.
      settle(saved);
    },
    onError: (error) => toastRefusal('Не удалось сохранить webhook', error),
  });
  // Compares the values with those of the running save. If the user types on while "a" is being
  // sent, the draft no longer matches, so the button is enabled again and the newer text can be
  // submitted.
  const isBeingSaved = (values: object) => saving.isPending && isSameData(saving.variables, values);
  const { fields, typed, change, settle } = useDraft({ address: webhookUrl, secret: '' }, isBeingSaved);
  const isSaving = isBeingSaved(typed);
  return (
    <Card>
      <CardForm onSubmit={() => saving.mutate(typed)}>
        <div className={styles.withButton}>
          <Input
            label="Webhook"
            type="url"
            inputMode="url"
            autoComplete="off"
            placeholder="https://example.com/bot/webhook"
            value={fields.address}
            onChange={(event) => change({ address: event.target.value })}
          />
          <Btn type="submit" size="sm" variant="soft" disabled={isSaving}>
            {isSaving ? '…' : 'Сохранить'}
          </Btn>
        </div>
        <Input
          type="password"
          autoComplete="new-password"
          placeholder="Секрет (X-Chat-Secret, необязательно)"
          aria-label="Секрет"
          hint="POST-запросы с входящими сообщениями отправляются на этот URL. Оставьте пустым, чтобы отключить."
          value={fields.secret}
          onChange={(event) => change({ secret: event.target.value })}
        />
      </CardForm>
    </Card>
  );
}
