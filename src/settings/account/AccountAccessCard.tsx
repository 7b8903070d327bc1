/*
 * Renders the rows for QR sign-in, browser sign-out and the emergency lock. A single `dialog`
 * state decides which window is open, so the QR code and the lock confirmation can't show
 * together. The lock row only opens the confirmation; the mutation starts from its confirm button,
 * and the mutation's pending and error states then drive the row's title, its disabled flag and
 * the note below it.
 */
import { useMutation } from '@tanstack/react-query';
import { useState } from 'react';
import { useToastIfLeft } from '../../ui/layers/refusals';
import { messageOf } from '../../core/api/api-errors';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isNativeApp } from '../../platform/app-kind';
import { Card } from '../../ui/controls/Card';
import { ConfirmDialog } from '../../ui/layers/ConfirmDialog';
import { lateDialog } from '../../ui/layers/late';
import { LinkRow } from '../../ui/controls/Rows';
import { RefusalNote } from '../../ui/RefusalNote';
import { lockAccount } from './leave-account';
import { useSignOut } from './use-sign-out';

/**
 * The modal is a named export, so `then` hands over the component itself instead of the module
 * object.
 */
const QrLoginModal = lateDialog(() => import('../../auth/qr/QrLoginModal').then((module) => module.QrLoginModal));

/**
 * Used twice for the same failure: as the toast's first argument and as the second argument of
 * `messageOf` for the note.
 */
const NOT_LOCKED = 'Не удалось заблокировать аккаунт';

/** Signs in a new device, signs out this one, or locks the account. */
export function AccountAccessCard() {
  const [dialog, setDialog] = useState<'qr' | 'lock' | null>(null);
  const toastIfLeft = useToastIfLeft();
  // A failure stays in `lock.error` after the dialog has closed, which keeps the note under the
  // rows; the next `mutate` resets it.
  const lock = useMutation({ mutationFn: lockAccount, onError: (error) => toastIfLeft(NOT_LOCKED, error) });
  const closeDialog = () => setDialog(null);
  // A plain call, not a store subscription, so a change of user doesn't by itself render this card
  // again.
  const ownId = getSignedInUserId();
  const { askToSignOut, isLeaving } = useSignOut();
  return (
    <>
      <Card>
        <LinkRow
          icon="qr"
          tone="green"
          title="Вход по QR-коду"
          note="Показать код для нового устройства"
          onClick={() => setDialog('qr')}
        />
        {/* A phone may hold several accounts, and each has its own button there. */}
        {!isNativeApp() && (
          <LinkRow
            icon="power"
            tone="neutral"
            title={isLeaving(ownId) ? 'Выходим...' : 'Выйти'}
            note="Завершит сеанс в этом браузере"
            disabled={isLeaving(ownId)}
            onClick={() => void askToSignOut(ownId)}
          />
        )}
        <LinkRow
          danger
          icon="lock"
          title={lock.isPending ? 'Блокируем...' : 'Экстренно заблокировать аккаунт'}
          note="Завершит все сеансы и отключит уведомления"
          disabled={lock.isPending}
          onClick={() => setDialog('lock')}
        />
        <RefusalNote refusal={lock.isError ? { message: messageOf(lock.error, NOT_LOCKED) } : null} />
      </Card>
      {dialog === 'qr' && <QrLoginModal onClose={closeDialog} />}
      {dialog === 'lock' && (
        <ConfirmDialog
          title="Экстренно заблокировать аккаунт?"
          message="Все устройства будут отключены, push-токены удалены, а повторный вход в Таво.Чат будет запрещён. Для восстановления потребуется обратиться в поддержку."
          confirmLabel="Заблокировать"
          onConfirm={() => lock.mutate()}
          onClose={closeDialog}
        />
      )}
    </>
  );
}
