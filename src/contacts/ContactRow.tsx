/*
 * Draws one contact or search result as a single button and hands the whole row back through
 * onOpen, so the caller can tell the kinds of row apart. A row with privateAccess is disabled and
 * explains why in its title.
 */
import { ChatBadges } from '../chats/ChatBadges';
import { cn } from '../ui/cn';
import { PlainAvatar } from '../ui/look/PlainAvatar';
import { Spinner } from '../ui/look/Spinner';
import { TCIcon } from '../ui/look/TCIcon';
import type { ContactRowData } from './contact-rows';
import { PRIVATE_HINT } from './contact-search';
import styles from './Contacts.module.css';

interface ContactRowProps {
  row: ContactRowData;
  onOpen: (row: ContactRowData) => void;
}

/** A person, or a chat that the service has found; a press opens the conversation. */
export function ContactRow({ row, onOpen }: ContactRowProps) {
  // Search results alone set privateAccess. For other rows it is undefined, which leaves the
  // button enabled.
  const { name, subtitle, initials, color, avatar, online, privateAccess } = row;
  return (
    <button
      type="button"
      disabled={privateAccess}
      title={privateAccess ? PRIVATE_HINT : undefined}
      className={styles.row}
      onClick={() => onOpen(row)}
    >
      <PlainAvatar initials={initials} color={color} avatar={avatar} size={42} online={online} />
      <span className={styles.text}>
        <span className={styles.name}>
          <b>{name}</b>
          {hasContactBadges(row) && <ContactBadges row={row} />}
        </span>
        <span className={cn(styles.subtitle, online && styles.online)}>
          {privateAccess ? `${subtitle} · приватный` : subtitle}
        </span>
      </span>
      <span className={styles.chatMark}>
        <TCIcon name="chat" size={18} />
      </span>
      <Spinner />
    </button>
  );
}

/**
 * The outer kind tells where the row came from, the inner one what sort of chat it is. The first
 * check must stay first, because phone book and search rows have no chat.
 */
const isSecret = (row: ContactRowData): boolean => row.kind === 'chat' && row.chat.kind === 'secret';

/**
 * Keep this in step with ContactBadges.
 */
const hasContactBadges = (row: ContactRowData): boolean =>
  row.official === true || row.verified === true || isSecret(row);

function ContactBadges({ row, size = 10 }: { row: ContactRowData; size?: number }) {
  return (
    <>
      {isSecret(row) && <TCIcon name="lock" size={13} className={styles.lock} />}
      <ChatBadges chat={row} size={size} verifSize={14} />
    </>
  );
}
