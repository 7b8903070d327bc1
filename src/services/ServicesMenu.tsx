/*
 * Shows a modal with two grids of services, and both grids hand a picked entry to the same
 * function. That function either calls one of the callbacks from the parent or opens an outside
 * address and closes the menu.
 */
import { openExternalUrl } from '../platform/browser/external-links';
import { IconBtn } from '../ui/controls/IconBtn';
import { ScreenHeader } from '../ui/controls/ScreenHeader';
import { Modal } from '../ui/layers/Modal';
import { MESSENGER_SERVICES, PROJECT_SERVICES, type ServiceEntry } from './service-entries';
import { ServiceGrid } from './ServiceGrid';
import styles from './ServicesMenu.module.css';

interface ServicesMenuProps {
  onClose: () => void;
  onOpenNotes: () => void;
  onOpenCalendar: () => void;
  onOpenAvailability: () => void;
}

/** Lists the project's other services, which open outside the app, and the app's own tools. */
export function ServicesMenu({ onClose, onOpenNotes, onOpenCalendar, onOpenAvailability }: ServicesMenuProps) {
  // The keys must match the values that an entry's route can take, because pick looks the callback
  // up by route.
  const openers = { notes: onOpenNotes, calendar: onOpenCalendar, availability: onOpenAvailability };

  const pick = ({ locked, route, href }: ServiceEntry) => {
    // Locked tiles stay clickable, so the pick has to be stopped here.
    if (locked) return;
    // A route wins over an href. This path returns before onClose, so what happens to the menu is
    // up to the opener.
    if (route) return openers[route]();
    if (!href) return;
    void openExternalUrl(href);
    onClose();
  };

  return (
    <Modal label="Сервисы" className={styles.sheet} onClose={onClose}>
      <ScreenHeader
        title="Таво.360"
        subtitle="сервисы проекта"
        allowContentOverlay={false}
        barClassName={styles.bar}
        actions={<IconBtn icon="close-sq" title="Закрыть" onClick={onClose} />}
      />
      <ServiceGrid entries={PROJECT_SERVICES} onPick={pick} />
      <hr className={styles.line} />
      <ServiceGrid entries={MESSENGER_SERVICES} onPick={pick} />
      <footer className={styles.footer}>Сервисы ТАВОЛЕН</footer>
    </Modal>
  );
}
