/*
 * Loads the votes of one poll when the dialog mounts and shows them grouped by answer. The two
 * states give three views: neither set means loading, `error` replaces the loading line, and
 * `options` brings the list.
 */
import { useEffect, useState } from 'react';
import { messageOf } from '../core/api/api-errors';
import type { Poll } from '../core/records/message';
import { Face } from '../people/Face';
import { Modal } from '../ui/layers/Modal';
import { getPollVoters, type VotedOption } from './polls-api';
import styles from './PollVotersModal.module.css';

/** The voters for each answer. The list is loaded again at every opening. */
export function PollVotersModal({ pollId, onClose }: { pollId: Poll['id']; onClose: () => void }) {
  // Null means that no answer has come yet; an empty list is a finished load.
  const [options, setOptions] = useState<readonly VotedOption[] | null>(null);
  const [error, setError] = useState('');

  useEffect(() => {
    // Belongs to one run of the effect. After closing or a change of `pollId`, a late reply of the
    // old request is dropped instead of being shown for the wrong poll.
    let isGone = false;
    getPollVoters(pollId)
      .then((voted) => !isGone && setOptions(voted))
      .catch((failure: unknown) => !isGone && setError(messageOf(failure, 'Не удалось загрузить голоса')));
    return () => {
      isGone = true;
    };
  }, [pollId]);

  return (
    <Modal title="Результаты голосования" onClose={onClose}>
      {error && <p role="alert">{error}</p>}
      {!error && !options && <p role="status">Загрузка…</p>}
      {options && <VotedOptions options={options} />}
    </Modal>
  );
}

/**
 * Answers without votes stay listed with a count of 0. The initial is taken by code point, so an
 * emoji at the start of a name is not cut in half; an empty name gives "?".
 */
function VotedOptions({ options }: { options: readonly VotedOption[] }) {
  const hasVotes = options.some(({ voters }) => voters.length > 0);
  return (
    <div className={styles.options}>
      {!hasVotes && <p>Пока никто не проголосовал</p>}
      {options.map(({ id, text, voters }) => (
        <section key={id}>
          <h3>
            {text} · {voters.length}
          </h3>
          {voters.length === 0 && <p className={styles.none}>Нет голосов</p>}
          {voters.map((voter) => (
            <div key={voter.id} className={styles.voter}>
              <Face {...voter} size={36} initials={[...voter.name][0]?.toUpperCase() ?? '?'} />
              <span>{voter.name}</span>
            </div>
          ))}
        </section>
      ))}
    </div>
  );
}
