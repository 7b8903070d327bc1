/*
 * Draws the passcode switch and, while the lock is on, the rows for changing the code, resetting
 * it and choosing the delay. The card holds no state and changes nothing itself: the parent passes
 * in the current values and receives each request through a callback. Turning the switch on asks
 * for a new code, whereas turning it off is only a wish that the parent has to fulfil.
 */
import { Card } from '../../ui/controls/Card';
import { Btn } from '../../ui/controls/Btn';
import { confirmAction } from '../../ui/layers/confirm-action';
import { LinkRow, Row, SwitchRow } from '../../ui/controls/Rows';
import security from './Security.module.css';

/** How long the app may stay unused before it locks. */
const LOCK_DELAY_OPTIONS = [
  { lockAfterMs: 0, label: 'Сразу' },
  { lockAfterMs: 60_000, label: 'Через 1 мин' },
  { lockAfterMs: 300_000, label: 'Через 5 мин' },
  { lockAfterMs: 3_600_000, label: 'Через 1 час' },
] as const;

interface PasscodeCardProps {
  isOn: boolean;
  /**
   * Compared exactly with the offered delays to mark the pressed button. For example, 300_000
   * marks "Через 5 мин", and a value that is not in the list marks none.
   */
  lockAfterMs: number;
  onPickDelay: (lockAfterMs: number) => void;
  /** Asks for a new code. */
  onSetUp: () => void;
  /** Called for changes to the lock. The user has to prove first that they can open it. */
  onWish: (wish: LockWish) => void;
}

/**
 * 'reset' is for a user who has forgotten the code, so it needs a different proof from the other
 * two.
 */
export type LockWish = 'change' | 'switch-off' | 'reset';

export function PasscodeCard({ isOn, lockAfterMs, onPickDelay, onSetUp, onWish }: PasscodeCardProps) {
  // Only the reset is confirmed in this card. The other two wishes go to the parent at once.
  const handleReset = async () => {
    if (await confirmAction('Сбросить код-пароль на этом устройстве?')) onWish('reset');
  };
  return (
    <Card>
      <SwitchRow
        icon="lock"
        tone="green"
        title="Код-пароль"
        note="Запрашивать 4-значный код при входе в приложение"
        on={isOn}
        onChange={(on) => (on ? onSetUp() : onWish('switch-off'))}
      />
      {isOn && (
        <>
          <LinkRow icon="key" tone="green" title="Изменить код-пароль" onClick={() => onWish('change')} />
          <Row
            icon="back"
            tone="orange"
            title="Сброс код-пароля"
            note="Если код забыли, отключим локальную блокировку после подтверждения"
          >
            <Btn size="sm" variant="secondary" onClick={() => void handleReset()}>
              Сбросить
            </Btn>
          </Row>
          <Row icon="timer" tone="green" title="Автоблокировка" />
          <div role="group" aria-label="Автоблокировка" className={security.delays}>
            {LOCK_DELAY_OPTIONS.map((option) => (
              <button
                key={option.lockAfterMs}
                type="button"
                aria-pressed={option.lockAfterMs === lockAfterMs}
                className={security.delay}
                onClick={() => onPickDelay(option.lockAfterMs)}
              >
                {option.label}
              </button>
            ))}
          </div>
        </>
      )}
    </Card>
  );
}
