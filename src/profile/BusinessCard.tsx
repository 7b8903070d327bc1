/*
 * Lists the filled details of a business, one row for each, and leaves out empty ones. Rows that
 * lead somewhere, such as a phone number, a mail address or a place on the map, are buttons that
 * pass their address to `openExternalUrl`; the others are plain text.
 */
import { MAP_ORIGIN, SITE_ICONS_URL } from '../config';
import { showAddress } from '../core/text/web-address';
import { openExternalUrl } from '../platform/browser/external-links';
import { type IconName, TCIcon } from '../ui/look/TCIcon';
import type { ProfileBusinessCard } from './business-card';
import { webAddress } from './profile-facts';
import styles from './Profile.module.css';

/** The details of a business. */
export function BusinessCard({ card }: { card: ProfileBusinessCard }) {
  const { description, category, phone, email, hours, address, website } = card;
  // Without this, a card with nothing filled in would leave an empty section on the page.
  if (!Object.values(card).some(Boolean)) return null;
  return (
    <section className={styles.part} aria-label="О компании">
      {description && <Line icon="info" text={description} />}
      {category && <Line icon="star" text={category} />}
      {phone && <Line icon="phone" text={phone} url={`tel:${phone}`} />}
      {email && <Line icon="doc" text={email} url={`mailto:${email}`} />}
      {hours && <Line icon="clock" text={hours} />}
      {address && <Line icon="map" text={address} url={`${MAP_ORIGIN}/maps/?text=${encodeURIComponent(address)}`} />}
      {website && <Website website={website} />}
    </section>
  );
}

function Website({ website }: { website: string }) {
  const url = webAddress(website);
  // `new URL` throws on text that is no address, so this is tested first. The text as written then
  // serves as the domain for the icon, and the row still appears.
  const host = URL.canParse(url) ? new URL(url).hostname : website;
  const icon = `${SITE_ICONS_URL}?${new URLSearchParams({ sz: '64', domain: host })}`;
  // The scheme is cut from the shown text alone; the press opens the full `url`.
  const shown = showAddress(url).replace(/^https?:\/\//i, '');
  return (
    <button type="button" aria-label={shown} className={styles.row} onClick={() => void openExternalUrl(url)}>
      <img src={icon} alt="" className={styles.siteIcon} />
      <span className={`${styles.text} ${styles.link}`}>
        <b>{shown}</b>
      </span>
    </button>
  );
}

function Line({ icon, text, url }: { icon: IconName; text: string; url?: string }) {
  const content = (
    <>
      <TCIcon name={icon} />
      <span className={url ? `${styles.text} ${styles.link}` : styles.text}>
        <b>{text}</b>
      </span>
    </>
  );
  // Without an address there is nothing to open, so the row must not be a button that takes the
  // focus.
  if (!url) return <div className={styles.row}>{content}</div>;
  return (
    <button type="button" className={styles.row} onClick={() => void openExternalUrl(url)}>
      {content}
    </button>
  );
}
