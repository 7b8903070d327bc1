/*
 * Lays out the questions from `HELP_FAQ` beside the ways to reach support. The chat row sends an
 * app event, while both mail rows open a `mailto:` link built from the same address. The browser's
 * user agent is used twice: in full in the body of a problem report, and shortened in the last
 * row. Each question keeps its own open state.
 */
import { useState } from 'react';
import { SUPPORT_CHAT_HANDLE, SUPPORT_EMAIL } from '../../config';
import { emitAppEvent } from '../../core/events';
import { openExternalUrl } from '../../platform/browser/external-links';
import { Card, CardColumns } from '../../ui/controls/Card';
import { LinkRow, Row } from '../../ui/controls/Rows';
import { TCIcon } from '../../ui/look/TCIcon';
import { type FaqEntry, HELP_FAQ } from './help-faq';
import { SupportInfoPanel } from './SupportInfoPanel';
import styles from './Help.module.css';

const REPORT = 'Сообщить о проблеме';
/**
 * Counted in characters of the user agent. The limit is for the row on the page alone: the mail
 * carries the whole text.
 */
const PLATFORM_LENGTH = 80;

/** Frequent questions, contacts of the support, and the details that support may ask for. */
export function HelpSection() {
  const { userAgent } = navigator;
  const mail = `mailto:${SUPPORT_EMAIL}`;
  // The text begins with the device, and the user writes below the last line. It contains line
  // breaks, spaces and Cyrillic letters, so it is encoded when the link is built. Unencoded, a
  // character such as `&` or `#` would cut the body short.
  const reportBody = `Устройство: ${userAgent}\n\nОписание проблемы:\n`;
  return (
    <CardColumns>
      <Card>
        {HELP_FAQ.map((entry) => (
          <FaqItem key={entry.q} {...entry} />
        ))}
      </Card>
      <div>
        <Card>
          <LinkRow
            icon="send"
            title="Написать в поддержку"
            note={`@${SUPPORT_CHAT_HANDLE}`}
            onClick={() => emitAppEvent('chat-open-handle', { handle: SUPPORT_CHAT_HANDLE, kind: 'chat' })}
          />
          <LinkRow
            icon="mail"
            title="Написать в поддержку"
            note={SUPPORT_EMAIL}
            onClick={() => void openExternalUrl(mail)}
          />
          <LinkRow
            icon="warn"
            tone="red"
            title={REPORT}
            note="Технические ошибки и баги"
            onClick={() =>
              void openExternalUrl(
                `${mail}?subject=${encodeURIComponent(REPORT)}&body=${encodeURIComponent(reportBody)}`,
              )
            }
          />
        </Card>
        <Card>
          <SupportInfoPanel />
        </Card>
        <Card>
          <Row
            icon="globe"
            tone="neutral"
            title="Браузер / Платформа"
            note={userAgent.slice(0, PLATFORM_LENGTH) || '—'}
          />
        </Card>
      </div>
    </CardColumns>
  );
}

/** A question that opens its answer. */
function FaqItem({ q, a }: FaqEntry) {
  // The state belongs to one question, so several answers can be open together. A closed answer is
  // not rendered at all, and `aria-expanded` tells screen readers which state applies.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <button type="button" aria-expanded={isOpen} className={styles.question} onClick={() => setIsOpen(!isOpen)}>
      <b>{q}</b>
      <TCIcon name="chev-r" size={17} />
      {isOpen && <span className={styles.answer}>{a}</span>}
    </button>
  );
}
