/*
 * Shows the fingerprint of this device's public key, lets the user copy it and replaces the key on
 * request. The effect reads the fingerprint once when the card appears, and a successful renewal
 * overwrites it with the one that the mutation returns. Both write to the same state, and while
 * that is empty the card shows a placeholder and copying is disabled.
 */
import { useMutation } from '@tanstack/react-query';
import { Fragment, useEffect, useState } from 'react';
import { toastRefusal } from '../../ui/layers/refusals';
import { keyFingerprint } from '../../core/secret/cipher';
import { ensureDeviceKeyPair, renewDeviceKeyPair } from '../../core/secret/device-keys';
import { Card } from '../../ui/controls/Card';
import { Btn } from '../../ui/controls/Btn';
import { useCopying } from '../../ui/hooks/use-copying';
import { confirmAction } from '../../ui/layers/confirm-action';
import { Row } from '../../ui/controls/Rows';

/**
 * How long the copy button confirms the copying, in milliseconds.
 */
const COPIED_MS = 2000;

/** The key with which this device reads secret chats. */
export function DeviceKeyCard() {
  const [fingerprint, setFingerprint] = useState('');
  const [isCopied, copy] = useCopying(COPIED_MS);
  const rotation = useMutation({
    mutationFn: rotateDeviceKey,
    onSuccess: setFingerprint,
    // The state is left alone here, so the fingerprint shown before the attempt stays on the card.
    onError: (error) => toastRefusal('Не удалось обновить ключ', error),
  });

  // Runs on mount only. A renewal needs no second read, because its result already holds the new
  // fingerprint.
  useEffect(() => {
    let isWanted = true;
    const read = async () => {
      const { publicKeyB64 } = await ensureDeviceKeyPair();
      const text = await keyFingerprint(publicKeyB64);
      if (isWanted) setFingerprint(text);
    };
    // The rejection is caught here because nothing awaits the promise. The placeholder then stays,
    // and so does the disabled copy button.
    read().catch(() => {
      // Without a key store there is nothing to show.
    });
    return () => {
      isWanted = false;
    };
  }, []);

  // Asks first, because messages encrypted for the old key may no longer open here. Declining
  // leaves the key untouched.
  const handleRotate = async () => {
    const question =
      'Обновить ключ устройства? Ранее зашифрованные сообщения могут перестать открываться на этом устройстве.';
    if (await confirmAction(question)) rotation.mutate();
  };

  return (
    <Card>
      <Row
        icon="key"
        title="Fingerprint ключа"
        note={fingerprint ? <Fingerprint text={fingerprint} /> : 'Генерация...'}
      >
        <Btn size="sm" variant="secondary" disabled={!fingerprint} onClick={() => copy(fingerprint)}>
          {isCopied ? 'Скопировано' : 'Скопировать'}
        </Btn>
      </Row>
      <Row
        icon="shield-ok"
        tone="orange"
        title="Обновить ключ устройства"
        note="Старые зашифрованные сообщения на этом устройстве могут не открыться"
      >
        <Btn size="sm" variant="secondary" disabled={rotation.isPending} onClick={() => void handleRotate()}>
          {rotation.isPending ? '...' : 'Обновить'}
        </Btn>
      </Row>
    </Card>
  );
}

/** On a narrow screen the line breaks between two pairs of digits. */
const Fingerprint = ({ text }: { text: string }) => (
  <span key={text}>
    {text.split(':').map((pair, index) => (
      <Fragment key={index}>
        {index > 0 && ':'}
        <wbr />
        {pair}
      </Fragment>
    ))}
  </span>
);

/** Gives the device a new key and resolves with its fingerprint. */
async function rotateDeviceKey(): Promise<string> {
  // The fingerprint is computed from the key pair just returned, so it cannot describe the
  // previous key.
  const { publicKeyB64 } = await renewDeviceKeyPair();
  return keyFingerprint(publicKeyB64);
}
