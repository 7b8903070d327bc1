/*
 * Starts as a single row and swaps it for the full list on a click. Mounting the list starts the
 * requests, and each answer is merged into `info`, from which both the visible entries and the
 * copied text are made. Closing unmounts the list and drops what was collected, so the next
 * opening asks for everything again.
 */
import { useEffect, useRef, useState } from 'react';
import { formatVersion } from '../../platform/browser/app-version';
import { Btn } from '../../ui/controls/Btn';
import { JsonText } from '../../ui/controls/JsonText';
import { LinkRow } from '../../ui/controls/Rows';
import { useCopying } from '../../ui/hooks/use-copying';
import { usePageFocus } from '../../ui/hooks/use-page-focus';
import { useDismissKeys } from '../../ui/layers/use-dismiss-keys';
import { TCIcon } from '../../ui/look/TCIcon';
import { useAppVersion } from '../use-app-version';
import {
  buildSupportReport,
  describeUser,
  listSupportInfo,
  readSupportInfo,
  type SupportInfo,
  UNKNOWN_INFO,
} from './support-report';
import styles from './Help.module.css';

/**
 * How long the copy button reports its success.
 */
const COPIED_MS = 3000;

/** The details that support may ask for. They are collected only when the user opens the panel. */
export function SupportInfoPanel() {
  const [isOpen, setIsOpen] = useState(false);
  if (isOpen) return <SupportInfoList onClose={() => setIsOpen(false)} />;
  return (
    <LinkRow
      icon="settings"
      tone="orange"
      title="Открыть данные для тех. поддержки"
      note="Техническая информация об устройстве и аккаунте"
      onClick={() => setIsOpen(true)}
    />
  );
}

function SupportInfoList({ onClose }: { onClose: () => void }) {
  const list = useRef<HTMLDivElement>(null);
  // The dismiss keys close the list just as its button does.
  useDismissKeys(onClose);
  usePageFocus(list);
  // Begins with placeholders, so the list is complete from the first render. A copy made before
  // the answers arrive contains the dashes.
  const [info, setInfo] = useState<SupportInfo>(UNKNOWN_INFO);
  const app = useAppVersion();
  const [hasCopied, copy] = useCopying(COPIED_MS);

  // Runs once per opening. The requests cannot be cancelled and go on after closing. The flag
  // makes their late answers go nowhere.
  useEffect(() => {
    let isMounted = true;
    // Each answer holds only some of the fields. Spreading it over the known ones keeps the
    // earlier answers: after `{ me }`, an answer with `sessionCount` and `ip` leaves `me` in
    // place. The updater form is needed because this callback keeps the first render's `info`.
    void readSupportInfo((read) => isMounted && setInfo((known) => ({ ...known, ...read })));
    return () => {
      isMounted = false;
    };
  }, []);

  return (
    <div ref={list} className={styles.support}>
      <div className={styles.warning}>
        <TCIcon name="warn" size={20} />
        <p>
          <b>Только для поддержки</b>
          <br />
          Эти данные нужны технической поддержке проекта. Не передавайте их третьим лицам.
        </p>
      </div>
      <div className={styles.buttons}>
        <Btn className={hasCopied ? styles.copied : undefined} onClick={() => copy(buildSupportReport(info, app))}>
          {hasCopied ? 'Скопировано!' : 'Скопировать тех. информацию'}
        </Btn>
        <Btn variant="secondary" onClick={onClose}>
          Закрыть
        </Btn>
      </div>
      <dl className={styles.info}>
        {listSupportInfo(info, formatVersion(app.version, app.build)).map(({ label, value }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{value}</dd>
          </div>
        ))}
        <div>
          <dt>JSON пользователя</dt>
          <dd>
            <JsonText>{describeUser(info)}</JsonText>
          </dd>
        </div>
      </dl>
    </div>
  );
}
