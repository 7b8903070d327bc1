/*
 * Draws a shared contact with initials, name and number, a link that calls the number, and a
 * button that opens the chat with that person. The link needs a phone number and the button a user
 * id; each is left out without it. Presses on both are kept from the message around them.
 */
import type { KeyboardEvent, MouseEvent } from 'react';
import { emitAppEvent } from '../../core/events';
import type { ContactInfo } from '../../core/records/message';
import { nameInitials } from '../../core/text/initials';
import { formatWrittenPhone } from '../../core/text/written-phone';
import { Btn } from '../../ui/controls/Btn';
import { TCIcon } from '../../ui/look/TCIcon';
import type { MessageContentProps } from './MessageContent';
import styles from './MessageContent.module.css';

/** The sender decides about the length. A line of many thousand letters would block the page. */
const MAX_LINE = 300;

/** A shared contact. A press calls the phone number. */
export function ContactCard({ msg }: MessageContentProps) {
  // A message without a contact gives an empty object, so the destructuring does not throw.
  const { name, phone, userId } = msg.contact ?? ({} as ContactInfo);
  // Only the shown text is cut. The `tel:` link uses the phone as it was sent.
  const number = formatWrittenPhone(phone).slice(0, MAX_LINE);
  // With `||`, an empty name falls through to the number, and an empty number to the general word.
  const shownName = name?.slice(0, MAX_LINE) || number || 'Контакт';
  return (
    <div className={styles.contact}>
      <div className={styles.card}>
        <span className={styles.contactTile}>{nameInitials(shownName)}</span>
        <span className={styles.lines}>
          <b>{shownName}</b>
          <span className={styles.small}>{number || 'Контакт'}</span>
        </span>
        {phone && (
          <a
            href={`tel:${phone}`}
            aria-label={`Позвонить контакту ${shownName}`}
            className={styles.call}
            data-message-action
            onClick={keepFromRow}
            onKeyDown={pressWithSpace}
          />
        )}
      </div>
      {userId && (
        <Btn
          size="sm"
          variant="soft"
          data-message-action
          onClick={(event) => {
            event.stopPropagation();
            emitAppEvent('chat-open-user', { userId });
          }}
        >
          <TCIcon name="chat" size={15} />
          Открыть чат
        </Btn>
      )}
    </div>
  );
}

const keepFromRow = (event: MouseEvent) => event.stopPropagation();

function pressWithSpace(event: KeyboardEvent<HTMLAnchorElement>) {
  // Browsers press a link with Enter but not with Space, which scrolls the page instead. The
  // default is therefore stopped, and `click()` takes the same path as a mouse press.
  if (event.key !== ' ') return;
  event.preventDefault();
  event.currentTarget.click();
}
