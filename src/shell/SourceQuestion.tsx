/*
 * Lets the user pick one source, write a detail for 'other', or skip, and saves the result through
 * `saveSource`. Answers and skipping share `send`, which reports success to the parent through
 * `onAnswered` and shows a failure in the dialog. Closing calls `onPutOff` and saves nothing.
 */
import { type KeyboardEvent, useId, useState } from 'react';
import { messageOf } from '../core/api/api-errors';
import { isNativeApp } from '../platform/app-kind';
import { Btn } from '../ui/controls/Btn';
import { Input } from '../ui/controls/Input';
import { Modal } from '../ui/layers/Modal';
import { saveSource } from './onboarding-api';
import styles from './SourceQuestion.module.css';

/**
 * The `id` is what gets saved and the `label` is what is shown. The code below compares with
 * 'other', so that id must stay the same in both places.
 */
const SOURCES = [
  { id: 'friends', label: 'От друзей или знакомых' },
  { id: 'social', label: 'Из социальных сетей' },
  { id: 'search', label: 'Через поиск' },
  { id: 'tavolen', label: 'Из ТАВОЛЕН сервисов' },
  { id: 'advertising', label: 'Из рекламы' },
  { id: 'other', label: 'Другое' },
];
/**
 * Counted in UTF-16 units by `slice`, so many emoji take two. Longer input is cut, not refused.
 */
const DETAIL_LIMIT = 120;
const MIN_LETTERS = 5;

interface SourceQuestionProps {
  onAnswered: () => void;
  /** The user has closed the question without an answer. The next visit asks again. */
  onPutOff: () => void;
}

/** Asks where the user heard of the app. */
export function SourceQuestion({ onAnswered, onPutOff }: SourceQuestionProps) {
  const textId = useId();
  const [source, setSource] = useState('');
  const [detail, setDetail] = useState('');
  const [isSending, setIsSending] = useState(false);
  const [error, setError] = useState('');
  // The other sources need no detail, so text left over from 'other' does not block them.
  const isDetailMissing = source === 'other' && countLetters(detail) < MIN_LETTERS;

  const send = async (answer: string) => {
    // Disabled buttons do not cover Enter in the text field or "back" on a phone, which also end
    // up here.
    if (isSending) return;
    setError('');
    setIsSending(true);
    try {
      await saveSource(answer, detail);
      // Runs only after the answer is saved. If saving fails, the question stays open with the
      // choice and the text intact, and the user can try again.
      onAnswered();
    } catch (failure) {
      setError(messageOf(failure, 'Не удалось сохранить ответ'));
    } finally {
      // Needed after a failure, too, or the guard above would refuse the next attempt.
      setIsSending(false);
    }
  };
  const handleSkip = () => void send('skip');
  const handleEnter = ({ key }: KeyboardEvent) => {
    if (key !== 'Enter') return;
    // The button is merely disabled in this case, so Enter is what explains the reason. The field
    // exists only for 'other', so `source` has that value here.
    if (isDetailMissing) setError('Для варианта «Другое» введите минимум 5 букв.');
    else void send(source);
  };

  return (
    <Modal
      label="Откуда вы узнали о Таволен"
      className={styles.dialog}
      onClose={onPutOff}
      // On a phone, "back" skips the question for good. Escape may be an accident, so it only closes the question.
      onBack={isNativeApp() ? handleSkip : onPutOff}
    >
      <div className={styles.card}>
        <h2 className={styles.title}>Откуда вы узнали о Таво.Чат?</h2>
        <p id={textId} className={styles.text}>
          Помогите нам понять, как вы нашли приложение. Ответ можно пропустить.
        </p>
        <div role="group" aria-describedby={textId} className={styles.options}>
          {SOURCES.map(({ id, label }) => (
            <Btn
              key={id}
              size="sm"
              variant={id === source ? 'soft' : 'secondary'}
              aria-pressed={id === source}
              onClick={() => setSource(id)}
            >
              {label}
            </Btn>
          ))}
        </div>
        {source === 'other' && (
          <Input
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- the user has just chosen to write an answer
            autoFocus
            aria-label="Другое"
            placeholder="Напишите, где вы нас нашли"
            hint="Минимум 5 букв"
            value={detail}
            onChange={({ target }) => setDetail(target.value.slice(0, DETAIL_LIMIT))}
            onKeyDown={handleEnter}
          />
        )}
        {error && (
          <p role="alert" className={styles.error}>
            {error}
          </p>
        )}
        <div className={styles.actions}>
          <Btn disabled={!source || isSending || isDetailMissing} onClick={() => void send(source)}>
            Продолжить
          </Btn>
          <Btn variant="secondary" disabled={isSending} onClick={handleSkip}>
            Пропустить
          </Btn>
        </div>
      </div>
    </Modal>
  );
}

/**
 * `\p{L}` with the `u` flag matches letters of any alphabet, but no digits, spaces or signs.
 * Example: "ТВ 24/7" gives 2, which is below `MIN_LETTERS`. Without a letter, `match` returns null
 * and the result is 0.
 */
const countLetters = (text: string): number => text.match(/\p{L}/gu)?.length ?? 0;
