/*
 * Offers audio and video calls and a chat button, and tells the user why a call is impossible at
 * the moment. A click on a call button goes to startProfileCall; the parent holds the progress as
 * work and hands it back through the props, which disables both call buttons meanwhile. One
 * string, problem, drives the disabled state, the tooltip and the status line.
 */
import { useEffect, useRef } from 'react';
import type { CallKind } from '../calls/call-store';
import { useIsInCall } from '../calls/start-call';
import { useOnlineStatus } from '../core/api/reachability';
import type { Chat } from '../core/records/chat';
import { useRealtimeStore } from '../core/stores/realtime-store';
import { IconBtn } from '../ui/controls/IconBtn';
import type { ProfileWork } from './Profile';
import { startProfileCall } from './profile-calls';
import styles from './ProfileHead.module.css';

interface QuickActionsProps {
  chat: Chat;
  isClosing: boolean;
  work: ProfileWork;
  onWork: (work: ProfileWork) => void;
  onOpenChat?: (chat: Chat) => void;
  onClose: () => void;
}

const WAITING = { audio: 'Подготовка звонка…', video: 'Подготовка звонка…', block: 'Обновление профиля…' };

/** Buttons to call a person and to write to them. */
export function QuickActions({ chat, isClosing, work, onWork, onOpenChat, onClose }: QuickActionsProps) {
  // A ref and not state, because a call in preparation must read the present value through
  // isWanted, not the one from the render in which it started.
  const isLeft = useRef(false);
  // The cleanup covers an unmount without isClosing. When isClosing merely changes, the cleanup
  // first sets true and the next run then writes the current value.
  useEffect(() => {
    isLeft.current = isClosing;
    return () => {
      isLeft.current = true;
    };
  }, [isClosing]);

  const canCall = Boolean(chat.peerId) && !chat.systemVirtual;
  // A reason from the hook goes before the progress text. An empty string means that a call may
  // start.
  const problem = useCallProblem(chat) || (work ? WAITING[work] : '');
  const call = async (kind: CallKind) => {
    const isWanted = () => !isLeft.current;
    const hasBegun = await startProfileCall({ chat, kind, isWanted, onBegin: () => onWork(kind) });
    onWork(null);
    // The call now fills the screen.
    if (hasBegun) onClose();
  };
  const callButton = (kind: CallKind, icon: 'phone' | 'video', title: string, word: string) => (
    <IconBtn
      icon={icon}
      title={problem || title}
      aria-label={`${word}: ${chat.name}`}
      aria-busy={work === kind}
      disabled={problem !== ''}
      onClick={() => void call(kind)}
    />
  );

  return (
    <>
      <div className={styles.actions}>
        {canCall && callButton('audio', 'phone', 'Начать аудиозвонок', 'Аудиозвонок')}
        {canCall && callButton('video', 'video', 'Начать видеозвонок', 'Видеозвонок')}
        {onOpenChat && <IconBtn icon="chat" title="Открыть чат" onClick={() => onOpenChat(chat)} />}
      </div>
      {canCall && problem && (
        <p role="status" className={styles.problem}>
          {problem}
        </p>
      )}
    </>
  );
}

/** The reason why a person cannot be called now; empty when they can. */
function useCallProblem({ blockedByMe, blockedByThem }: Chat): string {
  const isInCall = useIsInCall();
  const { online } = useOnlineStatus();
  // Either sign of a connection is enough.
  const isReachable = useRealtimeStore(({ serverReachable }) => serverReachable) || online;
  // The first match wins: a blocked person is reported as blocked even while the connection is
  // down.
  if (blockedByMe || blockedByThem) return 'Звонки недоступны: пользователь заблокирован';
  if (!isReachable) return 'Нет соединения с сервером';
  return isInCall ? 'Сначала завершите текущий звонок' : '';
}
