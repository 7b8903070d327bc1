import { useMutation } from '@tanstack/react-query';
import { useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isNativeApp } from '../../platform/app-kind';
import { Card } from '../../ui/controls/Card';
import { ConfirmDialog } from '../../ui/layers/ConfirmDialog';
import { lateDialog } from '../../ui/layers/late';
import { LinkRow } from '../../ui/controls/Rows';
import { RefusalNote } from '../../ui/RefusalNote';
import { askToSignOut } from './ask-to-sign-out';
import { lockAccount } from './leave-account';

const QrLoginModal = lateDialog(() => import('../../auth/qr/QrLoginModal').then((module) => module.QrLoginModal));

/** Signs in a new device, signs out this one, or locks the account. */
export function AccountAccessCard() {
  const [dialog, setDialog] = useState<'qr' | 'lock' | null>(null);
  const lock = useMutation({ mutationFn: lockAccount });
  const closeDialog = () => setDialog(null);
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
            title="Выйти"
            note="Завершит сеанс в этом браузере"
            onClick={() => void askToSignOut(getSignedInUserId())}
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
        <RefusalNote
          refusal={lock.isError ? { message: messageOf(lock.error, 'Не удалось заблокировать аккаунт') } : null}
        />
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
