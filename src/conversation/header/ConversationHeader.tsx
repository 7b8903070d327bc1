import type { ReactNode } from 'react';
import { ChatBadges } from '../../chats/ChatBadges';
import type { Chat } from '../../core/records/chat';
import { Avatar } from '../../ui/look/Avatar';
import { cn } from '../../ui/cn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { TCIcon } from '../../ui/look/TCIcon';
import { HeaderActions, type HeaderActionsProps } from './HeaderActions';
import type { StatusLine } from './status-lines';
import styles from './ConversationHeader.module.css';

interface ConversationHeaderProps extends HeaderActionsProps {
  chat: Chat;
  baseStatusLine: StatusLine;
  actionStatusLine?: StatusLine | null;
  /** The selected messages, while the user is selecting. */
  selectedMsgs?: ReadonlySet<string> | null;
  exitSelectMode?: () => void;
  onBack?: () => void;
  /**
   * True in comments and the like. They need a way back in a wide window too; a chat has the chat list beside it there.
   */
  isInsideChat?: boolean;
  onOpenProfile?: (chat: Chat) => void;
  /** Further parts of the header, below the bar. */
  children?: ReactNode;
}

/** The bar above the open chat: whom it is with, and the actions for the whole chat. */
export function ConversationHeader({ children, ...props }: ConversationHeaderProps) {
  return (
    <header className={styles.header}>
      <div className={styles.bar}>{props.selectedMsgs ? <SelectionBar {...props} /> : <ChatBar {...props} />}</div>
      <div className={styles.further}>{children}</div>
    </header>
  );
}

function SelectionBar({ selectedMsgs, exitSelectMode }: ConversationHeaderProps) {
  const count = selectedMsgs?.size ?? 0;
  return (
    <>
      <IconBtn icon="close" title="Отмена" size={22} onClick={exitSelectMode} />
      <h2 className={styles.selection}>{count > 0 ? `Выбрано: ${count}` : 'Выбор сообщений'}</h2>
    </>
  );
}

function ChatBar({ chat, onBack, isInsideChat, onOpenProfile, ...props }: ConversationHeaderProps) {
  const { baseStatusLine, actionStatusLine } = props;
  const openProfile = onOpenProfile && (() => onOpenProfile(chat));
  return (
    <>
      <IconBtn
        icon="back"
        title="Назад"
        size={22}
        className={cn(styles.back, !isInsideChat && styles.narrowOnly)}
        onClick={onBack}
      />
      <Avatar chat={chat} size={40} onClick={openProfile} />
      <Identity onClick={openProfile}>
        <h2 className={styles.name}>
          <span className={styles.cut}>{chat.name}</span>
          {chat.kind === 'secret' && <TCIcon name="lock" size={14} label="Секретный чат" />}
          <ChatBadges chat={chat} size={11} verifSize={15} />
        </h2>
        <div className={styles.status}>
          <Status {...baseStatusLine} />
          {actionStatusLine && (
            <>
              {baseStatusLine.text && <span>•</span>}
              <Status {...actionStatusLine} isWhole />
            </>
          )}
        </div>
      </Identity>
      <HeaderActions {...props} />
    </>
  );
}

/** A press on the name opens the profile, if there is one. */
function Identity({ onClick, children }: { onClick?: () => void; children: ReactNode }) {
  return onClick ? (
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions -- the picture beside it is the button
    <div className={cn(styles.identity, styles.pressable)} onClick={onClick}>
      {children}
    </div>
  ) : (
    <div className={styles.identity}>{children}</div>
  );
}

const Status = ({ text, tone, isWhole = false }: StatusLine & { isWhole?: boolean }) => (
  <span className={cn(styles.cut, isWhole && styles.whole, tone && styles[tone])}>{text}</span>
);
