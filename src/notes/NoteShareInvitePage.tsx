/*
 * Shows an invitation to copy a shared note and lets the visitor accept it. The token loads the
 * invite, and its answer or error decides the title, the text and whether the accept button
 * appears. After accepting, the id of the new note is left in local storage and the visitor goes
 * to the main page. A 401 from either request leads to sign-in instead of an error text.
 */
import { useEffect, useRef, useState } from 'react';
import { toastRefusal } from '../ui/layers/refusals';
import { errorStatus } from '../core/api/api-errors';
import { goToPage } from '../core/page-address';
import { LinkPage } from '../link-pages/LinkPage';
import { storeLocalValue } from '../platform/browser/local-storage';
import { Btn } from '../ui/controls/Btn';
import { useIsShown } from '../ui/hooks/use-is-shown';
import { getNoteShareInvite, type NoteInvite } from './saving/notes-api';
import { acceptNoteShareInvite } from './saving/notes-sync';
import { PENDING_NOTES_TARGET_KEY, PENDING_ROUTE_KEY } from './notes-target';
import styles from '../link-pages/LinkCard.module.css';

/** Offers a copy of a note that somebody has shared by a link. */
export function NoteShareInvitePage({ token }: { token: string }) {
  const { invite, error, isAccepting, accept } = useInvite(token);
  return (
    <LinkPage>
      <img src="/assets/logo.png" alt="Таво.Чат" width={64} height={64} className={styles.logo} />
      <h1 className={styles.title}>{titleOf(invite, error)}</h1>
      <p role={error ? 'alert' : undefined} className={styles.text}>
        {error || 'Пользователь поделился заметкой. После принятия независимая копия появится в Ваших заметках.'}
      </p>
      {invite && !error && (
        <Btn className={styles.button} disabled={isAccepting || !invite.canAccept} onClick={() => void accept()}>
          {labelOf(invite, isAccepting)}
        </Btn>
      )}
      <Btn variant="secondary" className={styles.button} onClick={() => goToPage('/m')}>
        Открыть Таво.Чат
      </Btn>
    </LinkPage>
  );
}

function titleOf(invite: NoteInvite | null, error: string): string {
  // The invite comes first, so the title of the note stays even when accepting it has failed.
  if (invite) return invite.title || 'Заметка';
  return error ? 'Приглашение недоступно' : 'Загружаем заметку...';
}

function labelOf({ accepted }: NoteInvite, isAccepting: boolean): string {
  if (accepted) return 'Приглашение уже принято';
  return isAccepting ? 'Добавляем...' : 'Добавить в мои заметки';
}

/**
 * Keeps the token with its result, so that an answer can be matched to the link it belongs to.
 */
interface Answer {
  token: string;
  invite: NoteInvite | null;
  error: string;
}

function useInvite(token: string) {
  const [answer, setAnswer] = useState<Answer>({ token, invite: null, error: '' });
  const [isAccepting, setAccepting] = useState(false);
  // A ref changes at once, while state is seen only after the next render; without it, two quick
  // clicks could both send a request.
  const isBusy = useRef(false);
  const isShown = useIsShown();

  useEffect(() => {
    let isWanted = true;
    getNoteShareInvite(token).then(
      (invite) => isWanted && setAnswer({ token, invite, error: '' }),
      (error: unknown) => {
        if (!isWanted || goToSignIn(error)) return;
        setAnswer({ token, invite: null, error: textOf(error, 'Приглашение недоступно') });
      },
    );
    return () => {
      // An answer that arrives after the token has changed or the page has gone is dropped, and
      // causes no redirect either.
      isWanted = false;
    };
  }, [token]);

  const accept = async () => {
    if (isBusy.current) return;
    isBusy.current = true;
    setAccepting(true);
    try {
      const noteId = await acceptNoteShareInvite(token);
      // Who has gone on finds the note among the others.
      if (!isShown.current) return;
      // Both values have to be stored before the page changes, since nothing here runs reliably
      // after that.
      storeLocalValue(PENDING_ROUTE_KEY, 'notes');
      storeLocalValue(PENDING_NOTES_TARGET_KEY, JSON.stringify({ noteId }));
      goToPage('/m', { replace: true });
    } catch (error) {
      // The page can no longer show its error text once it has gone, so the refusal appears as a
      // toast.
      if (!isShown.current) return toastRefusal('Не удалось принять приглашение', error);
      if (!goToSignIn(error)) {
        // Keeps the loaded invite and adds only the error, which hides the accept button.
        setAnswer((shown) => ({ ...shown, error: textOf(error, 'Не удалось принять приглашение') }));
      }
    }
    isBusy.current = false;
    setAccepting(false);
  };
  // After a change of token, the state still holds the old answer until the new one arrives; this
  // shows the loading state in the meantime.
  const { invite, error } = answer.token === token ? answer : { invite: null, error: '' };
  return { invite, error, isAccepting, accept };
}

const textOf = (error: unknown, fallback: string): string => (error instanceof Error && error.message) || fallback;

/** Sends a visitor without a session to the sign-in page, which then returns here. */
function goToSignIn(error: unknown): boolean {
  if (errorStatus(error) !== 401) return false;
  // Encoding keeps the path in one query value: "/a/b" becomes "%2Fa%2Fb".
  goToPage(`/login?next=${encodeURIComponent(location.pathname)}`, { replace: true });
  return true;
}
