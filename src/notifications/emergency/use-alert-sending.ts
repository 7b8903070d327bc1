import { useEffect, useRef, useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
import { startLiveLocation, stopLiveLocation } from '../../location/live-location';
import { useIsShown } from '../../ui/hooks/use-is-shown';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { type AlertPosition, findAlertPosition } from './alert-position';
import type { AlertLocationShare } from './emergency-alert';
import { type EmergencyTemplate, getEmergencyAlertTemplates, sendEmergencyAlert } from './emergency-alerts-api';

/** The template id of an alert whose reason the sender writes. */
export const OTHER = 'other';

interface AlertDraft {
  /** Null until the user chooses. Until then the first template counts. */
  templateId: string | null;
  title: string;
  description: string;
  sharesLocation: boolean;
}

/**
 * What the user has written for a person and not sent, because the dialog closed or the alert failed. It returns with
 * «Другое» and not before: whatever is in the draft goes out with a template, too.
 */
const unsentWords = new Map<string, Pick<AlertDraft, 'title' | 'description'>>();

/** The data that all attempts to send one alert share. */
interface Attempt {
  requestId: string;
  position: AlertPosition | null;
}

interface SentAlert {
  share: AlertLocationShare | null;
  /** Whether this device keeps updating its position. */
  isSharing: boolean;
}

export const TITLE = 'Аварийная тревога';
export const SENT = 'Тревога успешно отправлена.';
const CALLED_OFF = 'Тревога не отправлена.';
const NO_TEMPLATES = 'Не удалось загрузить шаблоны. Можно выбрать «Другое».';
const NO_POSITION =
  'Не удалось определить геопозицию. Включите точное местоположение и разрешите доступ либо отправьте тревогу без геопозиции.';
const NOT_SHARING =
  'Тревога и первая точка отправлены, но автообновление не запустилось. Вернитесь в приложение и нажмите «Включить автообновление».';
const NOT_CHANGED = 'Не удалось изменить передачу геопозиции. Проверьте разрешения и подключение и повторите.';

/** The draft of an alert, its sending, and the live location that goes with it. */
export function useAlertSending(recipientId: string) {
  const [templates, setTemplates] = useState<readonly EmergencyTemplate[] | null>(null);
  const [draft, setDraft] = useState<AlertDraft>({
    templateId: null,
    title: '',
    description: '',
    sharesLocation: true,
  });
  const [attempt, setAttempt] = useState(newAttempt);
  const [error, setError] = useState('');
  const [isLocationMissing, setLocationMissing] = useState(false);
  const [sent, setSent] = useState<SentAlert | null>(null);
  const { progress, run } = useProgress();
  const isOpen = useIsShown();
  const isLocating = useRef(false);
  const isCalledOff = useRef(false);

  useEffect(() => {
    getEmergencyAlertTemplates().then(setTemplates, () => setError(NO_TEMPLATES));
  }, []);
  const templateId = draft.templateId ?? (templates ? (templates[0]?.id ?? OTHER) : null);

  /** A changed draft is a new alert: the service may already have received the old one. */
  const change = (changes: Partial<AlertDraft>) => {
    const { title, description } = { ...draft, ...changes };
    if ('title' in changes || 'description' in changes) unsentWords.set(recipientId, { title, description });
    setDraft({ ...draft, ...(changes.templateId === OTHER && unsentWords.get(recipientId)), ...changes });
    setAttempt(newAttempt);
    setLocationMissing(false);
    setError('');
  };

  const locate = async (): Promise<AlertPosition | null> => {
    isLocating.current = true;
    try {
      const position = await findAlertPosition(attempt.position);
      setAttempt({ ...attempt, position });
      setLocationMissing(false);
      return position;
    } catch {
      setLocationMissing(true);
      if (!isCalledOff.current) tellFailure(NO_POSITION);
      return null;
    } finally {
      isLocating.current = false;
    }
  };

  /** The user can change their mind while the position is being found. */
  const callOff = () => {
    if (!isLocating.current) return;
    isCalledOff.current = true;
    showInAppToast({ title: TITLE, body: CALLED_OFF });
  };

  /** Nobody should be in doubt about a call for help, also after closing the dialog. */
  const tellFailure = (text: string) => {
    setError(text);
    if (!isOpen.current) showInAppToast({ title: TITLE, body: text, tone: 'error' });
  };

  const send = () =>
    run(async (tell) => {
      setError('');
      if (draft.sharesLocation) tell('Определяем местоположение…');
      const location = draft.sharesLocation ? await locate() : undefined;
      // If the dialog has closed because the user went somewhere else, the alert still goes out.
      if (location === null || !templateId || isCalledOff.current) return;
      tell('Отправка…');
      const { title, description } = draft;
      const { requestId } = attempt;
      try {
        const share = await sendEmergencyAlert({ recipientId, templateId, requestId, title, description, location });
        if (templateId === OTHER) unsentWords.delete(recipientId);
        setSent({ share: share ?? null, isSharing: false });
        if (!isOpen.current) showInAppToast({ title: TITLE, body: SENT, tone: 'success' });
        if (share && location) await startSharing(share, location, NOT_SHARING);
      } catch (failure) {
        tellFailure(messageOf(failure, 'Не удалось отправить тревогу'));
      }
    });

  const startSharing = async (share: AlertLocationShare, position: AlertPosition | null, failure: string) => {
    try {
      const expiresAt = new Date(share.expiresAt).toISOString();
      await startLiveLocation(share.chatId, share.shareId, expiresAt, position?.refreshToken);
      setSent({ share, isSharing: true });
    } catch {
      tellFailure(failure);
    }
  };

  const toggleSharing = () =>
    run(async () => {
      const { share, isSharing } = sent ?? {};
      if (!share) return;
      setError('');
      if (!isSharing) return startSharing(share, attempt.position, NOT_CHANGED);
      try {
        await stopLiveLocation(share.chatId, share.shareId);
        setSent({ share: null, isSharing: false });
      } catch {
        tellFailure(NOT_CHANGED);
      }
    });

  const form = { templates, templateId, draft, change, error, isLocationMissing, progress, isLocating };
  return { ...form, send, callOff, sent, toggleSharing };
}

const newAttempt = (): Attempt => ({ requestId: crypto.randomUUID(), position: null });

/** Runs one task at a time. `progress` is the text to show meanwhile; null while nothing runs. */
function useProgress() {
  const [progress, setProgress] = useState<string | null>(null);
  const isRunning = useRef(false);
  const run = async (task: (tell: (text: string) => void) => Promise<void>) => {
    if (isRunning.current) return;
    isRunning.current = true;
    setProgress('Отправка…');
    try {
      await task(setProgress);
    } finally {
      isRunning.current = false;
      setProgress(null);
    }
  };
  return { progress, run };
}
