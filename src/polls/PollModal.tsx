/*
 * Collects the parts of a new poll and hands them to `onCreate` as one object. The form keeps none
 * of these texts and choices itself: an edit goes as a patch to the draft store under `placeId`,
 * and the changed draft comes back through `usePollDraft`. Uploading the cover and creating the
 * poll share one `run`, so neither starts while the other is going, and both report failures in
 * the same error line.
 */
import { type KeyboardEvent, useRef, useState } from 'react';
import { useToastIfLeft } from '../ui/layers/refusals';
import { Btn } from '../ui/controls/Btn';
import { IconBtn } from '../ui/controls/IconBtn';
import { ToggleLine } from '../ui/controls/Toggle';
import { AttachmentScreen } from '../ui/layers/AttachmentScreen';
import { TCIcon } from '../ui/look/TCIcon';
import styles from './PollModal.module.css';
import type { NewPoll } from './polls-api';
import { PollCover } from './PollCover';
import { finishPollDraft, patchPollDraft, type PollDraft, usePollDraft } from './poll-draft';

interface PollModalProps {
  /** The chat or the comments that the poll is for. */
  placeId: string;
  onClose: () => void;
  onBack: () => void;
  /** Creates the poll and closes the dialog. After a failure, the dialog keeps its state. */
  onCreate: (poll: NewPoll) => Promise<void>;
}

const MAX_QUESTION = 200;
/**
 * Counted after trimming, while the upper limit and the counter beside the field take the text as
 * typed.
 */
const MIN_QUESTION = 3;
/**
 * Counts the lines of the form, blank ones too. The lower limit below counts filled answers, so
 * twelve lines with one text in them are still too few.
 */
const MAX_OPTIONS = 12;
const MIN_OPTIONS = 2;
const MAX_OPTION = 100;
const MAX_DESCRIPTION = 2000;

/** The form for a poll: a question and its answers. */
export function PollModal({ placeId, onClose, onBack, onCreate }: PollModalProps) {
  const draft = usePollDraft(placeId);
  const change = (patch: Partial<PollDraft>) => patchPollDraft(placeId, patch);
  const { question, answers: options, description, coverUrl, rules } = draft;
  // A patch replaces whole fields of the draft, so the other rules must be copied along; a patch
  // with one rule alone would drop the other two. The switch for showing participants is the
  // reverse of `anonymous`: turning it on stores false.
  const changeRules = (changed: Partial<PollDraft['rules']>) => change({ rules: { ...rules, ...changed } });
  const { isBusy, error, run } = useOneAtATime();

  // Blank lines are left out rather than refused: "Да", " " and "Нет " become "Да" and "Нет",
  // which is enough for a poll. The draft itself keeps the lines as typed.
  const answers = options.map(({ text }) => text.trim()).filter(Boolean);
  const canCreate = question.trim().length >= MIN_QUESTION && answers.length >= MIN_OPTIONS;

  const handleCreate = () => {
    const poll = { question: question.trim(), options: answers, description, coverUrl, ...rules };
    const create = async () => {
      // The draft is emptied only after this succeeds; if it throws, the next line is skipped and
      // the texts stay for another try.
      await onCreate(poll);
      // `draft` is the object from the render in which the button was pressed. Each edit makes a
      // new object, so a draft that was changed during the request no longer matches and is not
      // emptied.
      finishPollDraft(draft);
    };
    void run(create, 'Не удалось создать опрос. Попробуйте ещё раз.');
  };

  return (
    <AttachmentScreen
      title="Новый опрос"
      canvas
      keepsTexts
      onBack={onBack}
      onClose={onClose}
      footer={
        <Btn className={styles.create} disabled={!canCreate || isBusy} onClick={handleCreate}>
          {isBusy ? 'Создаём…' : 'Создать'}
        </Btn>
      }
    >
      <div className={styles.form}>
        <div className={styles.question}>
          <textarea
            rows={1}
            aria-label="Вопрос"
            placeholder="Введите вопрос"
            maxLength={MAX_QUESTION}
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- the screen is a form
            autoFocus
            value={question}
            onChange={({ target }) => change({ question: target.value })}
          />
          <span>{MAX_QUESTION - question.length}</span>
        </div>

        <h3>Варианты ответов</h3>
        <Answers options={options} onChange={(answers) => change({ answers })} />
        <p className={styles.hint}>{`Можно добавить ещё ${MAX_OPTIONS - options.length} ответов`}</p>

        <h3>Оформление</h3>
        <div className={styles.card}>
          <PollCover url={coverUrl} isBusy={isBusy} onChange={(url) => change({ coverUrl: url })} run={run} />
          <textarea
            rows={2}
            aria-label="Описание опроса"
            placeholder="Описание опроса"
            maxLength={MAX_DESCRIPTION}
            value={description}
            onChange={({ target }) => change({ description: target.value })}
          />
        </div>

        <h3>Настройки опроса</h3>
        <div className={styles.card}>
          <Rule
            label="Показывать участников"
            on={!rules.anonymous}
            onChange={(isShown) => changeRules({ anonymous: !isShown })}
          />
          <Rule
            label="Несколько вариантов ответа"
            on={rules.multiple}
            onChange={(multiple) => changeRules({ multiple })}
          />
          <Rule
            label="Можно переголосовать"
            on={rules.allowRevote}
            onChange={(allowRevote) => changeRules({ allowRevote })}
          />
        </div>
        {error && (
          <p ref={bringIntoView} role="alert" className={styles.error}>
            {error}
          </p>
        )}
      </div>
    </AttachmentScreen>
  );
}

/** The form can be longer than the screen, so the error may be out of sight. */
const bringIntoView = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'nearest' });

interface AnswersProps {
  options: PollDraft['answers'];
  onChange: (options: PollDraft['answers']) => void;
}

/**
 * Shows the editable list of answers. It holds no texts: each change passes a whole new list to
 * `onChange`. The button that removes a line is missing when one line is left, so the list does
 * not become empty here.
 */
function Answers({ options, onChange }: AnswersProps) {
  // One above the highest id in use, not the count: with ids 0 and 2 left after a removal, the
  // count would give 2 again, and two lines would share a key. The list must not be empty, as the
  // maximum of nothing is minus infinity.
  const nextId = Math.max(...options.map(({ id }) => id)) + 1;
  // Fixed at the first render, while `nextId` grows. Lines that were there at opening have lower
  // ids and leave the focus to the question; with a single line of id 0 this is 1, so the first
  // added line, id 1, takes the focus.
  const [firstNewId] = useState(nextId);
  const canAdd = options.length < MAX_OPTIONS;
  const handleAdd = () => onChange([...options, { id: nextId, text: '' }]);
  // Enter in any line adds the new one at the end of the list, not below the current line. With a
  // full list it does nothing.
  const handleKey = ({ key }: KeyboardEvent) => {
    if (key === 'Enter' && canAdd) handleAdd();
  };
  return (
    <div className={styles.card}>
      {options.map(({ id, text }, index) => (
        <div key={id} className={styles.answer}>
          <i>{index + 1}</i>
          <input
            aria-label={`Ответ ${index + 1}`}
            placeholder="Введите ответ"
            maxLength={MAX_OPTION}
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- after adding an answer, the user writes its text
            autoFocus={id >= firstNewId}
            autoComplete="off"
            value={text}
            onKeyDown={handleKey}
            onChange={({ target }) =>
              onChange(options.map((option) => (option.id === id ? { id, text: target.value } : option)))
            }
          />
          {options.length > 1 && (
            <IconBtn
              data-guarded
              icon="close"
              size={16}
              title={`Удалить ответ ${index + 1}`}
              onClick={() => onChange(options.filter((option) => option.id !== id))}
            />
          )}
        </div>
      ))}
      {canAdd && (
        <button type="button" className={styles.add} onClick={handleAdd}>
          <TCIcon name="plus" size={18} />
          Добавить ответ
        </button>
      )}
    </div>
  );
}

const Rule = ({ label, on, onChange }: { label: string; on: boolean; onChange: (on: boolean) => void }) => (
  <ToggleLine label={label} on={on} onChange={onChange} className={styles.rule}>
    {label}
  </ToggleLine>
);

/** Runs one task at a time, and returns the error of the last one. */
function useOneAtATime() {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');
  // A ref changes at once, whereas `isBusy` changes with the next render. Two presses before that
  // render would both pass a check of the state.
  const isInFlight = useRef(false);
  const toastIfLeft = useToastIfLeft();

  // The returned promise resolves even when the task fails, as the error is caught here; callers
  // may therefore drop it. A call during another task is ignored, not queued, and leaves the shown
  // error alone.
  const run = async (task: () => Promise<void>, failure: string) => {
    if (isInFlight.current) return;
    isInFlight.current = true;
    setBusy(true);
    setError('');
    try {
      await task();
    } catch (refusal) {
      setError(failure);
      toastIfLeft(failure, refusal);
    } finally {
      // Runs after success and failure alike; without it, one failed task would block all later
      // ones.
      isInFlight.current = false;
      setBusy(false);
    }
  };
  return { isBusy, error, run };
}
