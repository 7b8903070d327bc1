import { useId } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { Checkbox } from '../../ui/controls/Checkbox';
import { Input } from '../../ui/controls/Input';
import { TextArea } from '../../ui/controls/TextArea';
import { Modal } from '../../ui/layers/Modal';
import { IconTile } from '../../ui/look/IconTile';
import styles from './Emergency.module.css';
import { OTHER, SENT, TITLE, useAlertSending } from './use-alert-sending';

interface EmergencyAlertModalProps {
  recipientId: string;
  recipientName: string;
  onClose: () => void;
}

/** Raises an alert on all devices of another person. */
export function EmergencyAlertModal({ recipientId, recipientName, onClose }: EmergencyAlertModalProps) {
  const sending = useAlertSending(recipientId);
  const handleClose = () => {
    sending.callOff();
    onClose();
  };
  /** Nobody should call off an alert by accident, and one that is still on its way should not look called off. */
  const handleLeave = () => {
    if (!sending.isLocating.current) onClose();
  };
  return (
    <Modal
      title={TITLE}
      className={styles.dialog}
      onClose={handleClose}
      onBack={handleLeave}
      onPressOutside={handleLeave}
    >
      <div className={styles.form}>
        {sending.sent ? (
          <SentAlert sending={sending} onClose={onClose} />
        ) : (
          <AlertForm sending={sending} recipientName={recipientName} />
        )}
      </div>
    </Modal>
  );
}

type Sending = ReturnType<typeof useAlertSending>;

function AlertForm({ sending, recipientName }: { sending: Sending; recipientName: string }) {
  const { templates, templateId, draft, change, error, isLocationMissing, progress, send } = sending;
  const { title, description, sharesLocation } = draft;
  const consentId = useId();
  const isBusy = progress !== null;
  const isOther = templateId === OTHER;
  const template = templates?.find(({ id }) => id === templateId);
  const isComplete = isOther ? Boolean(title.trim() && description.trim()) : template !== undefined;

  return (
    <>
      <div role="group" aria-label="Шаблоны тревоги" className={styles.templates}>
        {[...(templates ?? []), { id: OTHER, title: 'Другое' }].map(({ id, title: label }) => (
          <button
            key={id}
            type="button"
            aria-pressed={id === templateId}
            disabled={isBusy}
            onClick={() => change({ templateId: id })}
          >
            {label}
          </button>
        ))}
      </div>
      {isOther && (
        <>
          <Input
            label="Заголовок"
            maxLength={120}
            value={title}
            disabled={isBusy}
            onChange={(event) => change({ title: event.target.value })}
          />
          <TextArea
            label="Описание"
            maxLength={800}
            rows={4}
            value={description}
            disabled={isBusy}
            onChange={(event) => change({ description: event.target.value })}
          />
        </>
      )}
      {template && (
        <div className={styles.preview}>
          <b>{template.title}</b>
          <span>{template.description}</span>
        </div>
      )}
      <ErrorLine text={error} />
      <Btn variant="danger" icon="emergency" disabled={isBusy || !isComplete} onClick={() => void send()}>
        {progress ?? 'Отправить тревогу'}
      </Btn>
      {isLocationMissing && sharesLocation && (
        <Btn variant="secondary" disabled={isBusy} onClick={() => change({ sharesLocation: false })}>
          Продолжить без геопозиции
        </Btn>
      )}
      <label htmlFor={consentId} className={styles.consent}>
        <Checkbox
          id={consentId}
          checked={sharesLocation}
          disabled={isBusy}
          onChange={(isOn) => change({ sharesLocation: isOn })}
        />
        {`Передавать моё местоположение ${recipientName}, пока я не остановлю`}
      </label>
      <p className={styles.hint}>
        Получатель увидит ваше имя. Звук и показ на заблокированном экране зависят от разрешений устройства. Используйте
        тревогу, когда важно связаться очень срочно!
        <br />
        Тревога будет отправлена пользователю, если его политика конфиденциальности позволяет это и разрешение на
        получение тревог включено.
      </p>
    </>
  );
}

const SHARING =
  'Геопозиция обновляется автоматически, пока вы сами не остановите передачу. В Android передача продолжится в фоне при выданных разрешениях; в браузере — пока работает страница. Карту видит выбранный получатель.';

function SentAlert({ sending, onClose }: { sending: Sending; onClose: () => void }) {
  const { sent, error, progress, toggleSharing } = sending;
  return (
    <>
      <div role="status" className={styles.sent}>
        <IconTile icon="check-single" tone="green" />
        {SENT}
      </div>
      {sent?.share && (
        <>
          <p className={styles.about}>{sent.isSharing ? SHARING : 'Первая геопозиция сохранена в чате.'}</p>
          <Btn variant="secondary" disabled={progress !== null} onClick={() => void toggleSharing()}>
            {sent.isSharing ? 'Остановить передачу геопозиции' : 'Включить автообновление'}
          </Btn>
        </>
      )}
      <ErrorLine text={error} />
      <Btn onClick={onClose}>Готово</Btn>
    </>
  );
}

const ErrorLine = ({ text }: { text: string }) =>
  text && (
    <p role="alert" className={styles.error}>
      {text}
    </p>
  );
