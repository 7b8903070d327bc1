import { useRef, useState } from 'react';
import { COMPOSER_MENU } from '../core/menu-labels';
import { lateDialog } from '../ui/layers/late';
import { ContextMenu } from '../ui/menu/ContextMenu';
import type { MenuPoint } from '../ui/menu/context-menu-position';
import type { SendOptions } from './sending/outbox';

const ScheduleSendDialog = lateDialog(() => import('./ScheduleSendDialog').then((module) => module.ScheduleSendDialog));

interface SendMenuProps {
  point: MenuPoint;
  /** Starts with the choice of a date. Going back leads to the menu. */
  startsWithDate?: boolean;
  chatName: string;
  onSend: (options: SendOptions) => void;
  onClose: () => void;
}

/** Offers ways to send a message: without a sound, or later. */
export function SendMenu({ point, startsWithDate = false, chatName, onSend, onClose }: SendMenuProps) {
  const [isScheduling, setIsScheduling] = useState(startsWithDate);
  const isLeadingOn = useRef(false);
  const send = (options: SendOptions) => {
    onClose();
    onSend(options);
  };
  if (isScheduling) {
    return (
      <ScheduleSendDialog
        onSubmit={(scheduledAt) => send({ scheduledAt })}
        onBack={() => setIsScheduling(false)}
        onClose={onClose}
      />
    );
  }
  return (
    <ContextMenu
      {...point}
      title="Как отправить"
      subtitle={chatName}
      customizationScope="composer"
      items={[
        {
          icon: 'mute',
          label: COMPOSER_MENU.silent,
          description: 'Получатель не услышит сигнал',
          onClick: () => onSend({ silent: true }),
        },
        {
          icon: 'calendar',
          label: COMPOSER_MENU.schedule,
          description: 'Выбрать дату и время',
          onClick: () => {
            isLeadingOn.current = true;
            setIsScheduling(true);
          },
        },
      ]}
      // The menu closes after every choice. After this one, the choice of a date follows.
      onClose={() => {
        if (!isLeadingOn.current) onClose();
        isLeadingOn.current = false;
      }}
    />
  );
}
