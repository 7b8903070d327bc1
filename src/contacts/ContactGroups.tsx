import { memo } from 'react';
import { type ContactRowData, groupByLetter } from './contact-rows';
import { ContactRow } from './ContactRow';
import styles from './Contacts.module.css';

interface ContactGroupsProps {
  rows: readonly ContactRowData[];
  onOpen: (row: ContactRowData) => void;
}

/** The contacts, grouped by first letter. There can be thousands, so they are not drawn again while the user types. */
export const ContactGroups = memo(function ContactGroups({ rows, onOpen }: ContactGroupsProps) {
  return groupByLetter(rows).map(({ letter, rows: own }) => (
    <section key={letter} aria-label={letter}>
      <h3 className={styles.letter}>{letter}</h3>
      {own.map((row) => (
        <ContactRow key={row.id} row={row} onOpen={onOpen} />
      ))}
    </section>
  ));
});
