/*
 * Renders a card with what is known about the other person: place, login, official mark and phone.
 * The notes on an unofficial account and on the phone need `isKnown`, since a failed request says
 * nothing about either. The official mark, the login and the place can show without it.
 */
import { OfficialLogo } from '../../chats/ChatBadges';
import type { Chat } from '../../core/records/chat';
import { Avatar } from '../../ui/look/Avatar';
import { type IconName, TCIcon } from '../../ui/look/TCIcon';
import type { PeerAccountInfo } from './use-peer-account-info';
import styles from './PeerIntroduction.module.css';

/** Introduces the other person as long as they have not written anything. */
export function PeerIntroduction({ chat, peer }: { chat: Chat; peer: PeerAccountInfo }) {
  // Drops an empty city and an unknown country, so the line has no stray comma and disappears when
  // both are missing. Казань with the code `ru` becomes "Казань, Россия".
  const place = [peer.city, countryDisplayName(peer.country)].filter((name) => name && name !== UNKNOWN_COUNTRY);
  return (
    <section className={styles.introduction} aria-label="Информация о собеседнике">
      <Avatar chat={chat} size={76} />
      <h3>{chat.name}</h3>
      {peer.login && <span className={styles.login}>@{peer.login}</span>}
      <ul>
        {place.length > 0 && <Fact icon="globe">Пишет из: {place.join(', ')} · определено по&nbsp;IP</Fact>}
        {peer.isOfficial && (
          <li>
            <OfficialLogo size={13} />
            Сотрудник ТАВОЛЕН
          </li>
        )}
        {peer.isKnown && !peer.isOfficial && <Fact icon="info">Неофициальный аккаунт</Fact>}
        {peer.isKnown && <PhoneFact hasPhone={peer.hasPhone} />}
      </ul>
      <p>
        {chat.messages?.length
          ? 'Собеседник пока не отправлял вам сообщений. Проверьте данные перед общением.'
          : 'Это начало вашей переписки. Проверьте данные перед общением.'}
      </p>
    </section>
  );
}

const PhoneFact = ({ hasPhone }: { hasPhone: boolean }) =>
  hasPhone ? (
    <Fact icon="check">Аккаунт подтверждён номером телефона</Fact>
  ) : (
    <Fact icon="close">Аккаунт не подтверждён номером телефона</Fact>
  );

function Fact({ icon, children }: { icon: IconName; children: React.ReactNode }) {
  return (
    <li>
      <TCIcon name={icon} size={18} />
      <span>{children}</span>
    </li>
  );
}

/**
 * Also the marker by which the card recognizes a country to leave out, so both uses have to share
 * this constant.
 */
const UNKNOWN_COUNTRY = 'Страна не определена';

/** The Russian name of a country from its code of two letters. Other texts are already names and stay. */
function countryDisplayName(country: string): string {
  if (!country) return UNKNOWN_COUNTRY;
  // Lets only two Latin letters through, because `Intl.DisplayNames` throws a `RangeError` for a
  // malformed region code.
  if (!/^[a-z]{2}$/i.test(country)) return country;
  const code = country.toUpperCase();
  // A well-formed code without a name comes back as the code itself, so `xx` in small letters
  // would show in capitals.
  return new Intl.DisplayNames(['ru'], { type: 'region' }).of(code) ?? code;
}
