/*
 * Shows, copies and renews a bot's token. The token itself lives in the parent: a renewal passes
 * the new one up through `onChange`, and it comes back as a prop. This card keeps only whether it
 * is revealed and whether it was just copied. Without a token, only the button for a new one
 * remains.
 */
import { useMutation } from '@tanstack/react-query';
import { useState } from 'react';
import { toastRefusal } from '../ui/layers/refusals';
import { Card } from '../ui/controls/Card';
import { IconBtn } from '../ui/controls/IconBtn';
import { useCopying } from '../ui/hooks/use-copying';
import { confirmAction } from '../ui/layers/confirm-action';
import { regenerateBotToken } from './bots-api';
import styles from './Bots.module.css';

const COPIED_MS = 1800;
/** Enough characters to recognise a token, but too few to use it. */
const REVEALED_LENGTH = 15;

interface BotTokenCardProps {
  username: string;
  /** The service sends the token only when it is created. */
  token?: string;
  onChange: (token: string) => void;
}

/** The token with which the owner's server acts as the bot. */
export function BotTokenCard({ username, token, onChange }: BotTokenCardProps) {
  const [isRevealed, setRevealed] = useState(false);
  const [isCopied, copy] = useCopying(COPIED_MS);
  const renewal = useMutation({
    mutationFn: () => regenerateBotToken(username),
    onSuccess: (renewed) => {
      // The new token is handed up and revealed in the same step, because the service will not
      // send it again. The user sees at once that there is something to copy.
      onChange(renewed);
      setRevealed(true);
    },
    onError: (error) => toastRefusal('Не удалось сгенерировать токен', error),
  });
  const handleRenew = async () => {
    // Renewal ends the old token, so nothing is sent until the user confirms.
    if (await confirmAction('Сгенерировать новый токен? Старый перестанет работать.')) renewal.mutate();
  };

  return (
    <Card>
      <div className={styles.part}>
        <b>Токен</b>
        <div className={styles.token}>
          <span>{describeToken(token, isRevealed)}</span>
          {token && (
            <>
              <IconBtn
                icon={isRevealed ? 'eye-off' : 'eye'}
                title={isRevealed ? 'Скрыть' : 'Показать'}
                size={18}
                onClick={() => setRevealed(!isRevealed)}
              />
              <IconBtn
                icon={isCopied ? 'check' : 'doc'}
                title="Копировать"
                size={18}
                // The old token is about to end.
                disabled={renewal.isPending}
                onClick={() => copy(token)}
              />
            </>
          )}
          <IconBtn
            icon="refresh"
            title="Перегенерировать"
            size={18}
            disabled={renewal.isPending}
            onClick={() => void handleRenew()}
          />
        </div>
        <p className={styles.note}>Токен передаётся в URL запроса. Никогда не публикуйте его в открытом доступе.</p>
      </div>
    </Card>
  );
}

/**
 * Affects the display only; the copy button takes the whole token. For a token of 40 characters
 * this gives 40 dots when hidden, and the first 15 characters followed by "..." when revealed.
 */
function describeToken(token: string | undefined, isRevealed: boolean): string {
  if (!token) return 'Токен скрыт';
  return isRevealed ? `${token.slice(0, REVEALED_LENGTH)}...` : '•'.repeat(token.length);
}
