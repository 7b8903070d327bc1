/*
 * Shows one announcement at a time from the list of useServiceNotices, with a pager when there are
 * several and a close button when the notice allows closing. The choice is held as a notice key
 * and not as a position, so it survives a poll that reorders or shortens the list. NoticeBar draws
 * the bar with its folding details and reports the height of the bar through takeNoticeRoom. The
 * outer component reports zero when there is nothing to show.
 */
import { useEffect, useId, useRef, useState } from 'react';
import { cn } from '../../ui/cn';
import { handleExternalLinkClick } from '../../platform/browser/external-links';
import { Btn } from '../../ui/controls/Btn';
import { BtnLink } from '../../ui/controls/BtnLink';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Layer } from '../../ui/layers/Layer';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './GlobalSystemNotices.module.css';
import { takeNoticeRoom } from './notice-room';
import { type ServiceNotice, serviceNoticeKey } from './service-notices';
import { useServiceNotices } from './use-service-notices';

/** Announcements of the service, at the top of every page. */
export function GlobalSystemNotices() {
  const { notices, dismiss } = useServiceNotices();
  const [chosenKey, setChosenKey] = useState('');
  const [isOpen, setIsOpen] = useState(false);
  // A key that is missing from the list gives -1, which Math.max raises to 0. So the first notice
  // shows before any choice, and again after the chosen one has gone.
  const index = Math.max(
    0,
    notices.findIndex((notice) => serviceNoticeKey(notice) === chosenKey),
  );
  const notice = notices[index];
  // NoticeBar measures only while it is mounted, so the room has to be given back here. This also
  // clears a remembered height when the page starts without notices. The hook stands before the
  // early return because React needs the same hooks on every render.
  useEffect(() => {
    if (!notice) takeNoticeRoom(0);
  }, [notice]);
  if (!notice) return null;

  const choose = (step: 1 | -1) => {
    // The index wraps at both ends. With three notices, a step of 1 from index 2 gives 3 % 3 = 0,
    // and a step of -1 from index 0 gives -1, which at() reads as the last entry.
    const next = notices.at((index + step) % notices.length);
    if (next) setChosenKey(serviceNoticeKey(next));
    setIsOpen(false);
  };
  const handleDismiss = () => {
    dismiss(notice);
    setIsOpen(false);
  };

  return (
    <Layer>
      <section aria-label="Системные уведомления" className={styles.place}>
        <div className={styles.card}>
          <NoticeBar notice={notice} isOpen={isOpen} onToggle={() => setIsOpen(!isOpen)}>
            {notices.length > 1 && (
              <nav aria-label="Переключение уведомлений" className={styles.pager}>
                <IconBtn icon="chev-l" size={16} title="Предыдущее уведомление" onClick={() => choose(-1)} />
                <span>{`${index + 1}/${notices.length}`}</span>
                <IconBtn icon="chev-r" size={16} title="Следующее уведомление" onClick={() => choose(1)} />
              </nav>
            )}
            {notice.dismissible && (
              <IconBtn data-guarded icon="close" size={16} title="Скрыть уведомление" onClick={handleDismiss} />
            )}
          </NoticeBar>
        </div>
      </section>
    </Layer>
  );
}

interface NoticeBarProps {
  notice: ServiceNotice;
  isOpen: boolean;
  onToggle: () => void;
  children: React.ReactNode;
}

function NoticeBar({ notice, isOpen, onToggle, children }: NoticeBarProps) {
  const { title, text, links } = notice;
  const bar = useRef<HTMLDivElement>(null);
  const detailsId = useId();

  // The headers of all pages move down by the height of this bar.
  useEffect(() => {
    const element = bar.current;
    if (!element) return;
    // A ResizeObserver also reports once right after observe(), so the first height needs no
    // separate call. The details lie outside the measured element, so opening them does not change
    // the reported room.
    const observer = new ResizeObserver(() => takeNoticeRoom(element.offsetHeight));
    observer.observe(element);
    return () => observer.disconnect();
  }, []);

  return (
    <>
      <div ref={bar} data-keeps-focus className={styles.bar}>
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={detailsId}
          className={styles.title}
          onClick={onToggle}
        >
          <TCIcon name="bell" size={18} />
          <b aria-live="polite">{title}</b>
          <TCIcon name="chev-d" size={16} className={cn(styles.chevron, isOpen && styles.turned)} />
        </button>
        {children}
      </div>
      <div id={detailsId} hidden={!isOpen} className={styles.details}>
        {text && <p>{text}</p>}
        <div data-keeps-focus className={styles.links}>
          {links.map(({ label, url }, index) => (
            <BtnLink
              key={`${index} ${url}`}
              href={url}
              target="_blank"
              rel="noopener noreferrer"
              icon="link"
              size="sm"
              variant={index === 0 ? 'primary' : 'soft'}
              onClick={(event) => handleExternalLinkClick(event, url)}
            >
              {label}
            </BtnLink>
          ))}
          <Btn size="sm" variant="ghost" onClick={onToggle}>
            Свернуть
          </Btn>
        </div>
      </div>
    </>
  );
}
