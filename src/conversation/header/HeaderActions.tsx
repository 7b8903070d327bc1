/*
 * Draws a row of icon buttons for a chat and holds no state of its own. The caller decides what is
 * offered: a button is drawn when its function is passed and left out when it is not. Both call
 * buttons share one function and one disabled flag. The video, search and date buttons carry the
 * wideOnly class, while the audio call and menu buttons do not.
 */
import type { MouseEvent } from 'react';
import { IconBtn } from '../../ui/controls/IconBtn';
import styles from './ConversationHeader.module.css';

/** An action has a button when its function is given. A narrow window leaves most of the actions to the menu. */
export interface HeaderActionsProps {
  beginCall?: (kind: 'audio' | 'video') => void;
  /**
   * Disables both call buttons but leaves them in place. To remove them, leave out beginCall.
   */
  callBusy?: boolean;
  toggleSearch?: () => void;
  searchOpen?: boolean;
  toggleDateJump?: () => void;
  dateJumpOpen?: boolean;
  /**
   * A set filter puts its from value into the tooltip and a dot on the calendar button. Null or
   * undefined gives the plain title without a dot.
   */
  dateFilter?: { from: string; to: string } | null;
  /**
   * Receives the click event, because the caller places the menu relative to the pressed button.
   */
  toggleHeaderMenu?: (event: MouseEvent<HTMLButtonElement>) => void;
  headerMenuOpen?: boolean;
}

/** The buttons at the end of the header. */
export function HeaderActions(props: HeaderActionsProps) {
  const { beginCall, callBusy, toggleSearch, toggleDateJump, dateFilter, toggleHeaderMenu, headerMenuOpen } = props;
  return (
    <div className={styles.actions}>
      {beginCall && (
        <>
          <IconBtn icon="phone" title="Аудиозвонок" disabled={callBusy} onClick={() => beginCall('audio')} />
          <IconBtn
            icon="video"
            title="Видеозвонок"
            disabled={callBusy}
            className={styles.wideOnly}
            onClick={() => beginCall('video')}
          />
        </>
      )}
      {toggleSearch && (
        <IconBtn
          icon="search"
          title="Поиск в чате"
          aria-pressed={props.searchOpen}
          className={styles.wideOnly}
          onClick={toggleSearch}
        />
      )}
      {toggleDateJump && (
        <IconBtn
          icon="calendar"
          title={dateFilter ? `Фильтр: ${dateFilter.from}` : 'Фильтр по дате'}
          aria-haspopup="dialog"
          aria-expanded={props.dateJumpOpen}
          className={styles.wideOnly}
          onClick={toggleDateJump}
        >
          {dateFilter && <i className={styles.dot} />}
        </IconBtn>
      )}
      {toggleHeaderMenu && (
        <IconBtn
          icon="menu"
          title="Действия с чатом"
          aria-haspopup="menu"
          aria-expanded={headerMenuOpen}
          onClick={toggleHeaderMenu}
        />
      )}
    </div>
  );
}
