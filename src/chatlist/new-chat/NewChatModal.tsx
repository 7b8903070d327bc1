/*
 * Shows a menu of chat types and, after a pick, the step that creates that type, all in one modal.
 * The `step` state alone decides the title, the back button and the body: private and secret chats
 * lead to the person search, the others to the form. Both receive `onChatCreated` unchanged.
 */
import { useState } from 'react';
import { useIsDevLog } from '../../core/developer-mode';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Modal } from '../../ui/layers/Modal';
import type { IconName } from '../../ui/look/TCIcon';
import { NewChatForm } from './NewChatForm';
import { NewChatPerson } from './NewChatPerson';
import { LinkRow } from '../../ui/controls/Rows';

export type CreateChatStep = 'menu' | 'dm' | 'secret' | 'group' | 'channel' | 'bot';

interface NewChatModalProps {
  onClose: () => void;
  /** Called with the id of the new chat. The caller closes the dialog and opens the chat. */
  onChatCreated: (chatId: string) => void;
  /**
   * Skips the menu. With 'group' the form shows at once, and the back button still leads to the
   * menu.
   */
  initialFlow?: CreateChatStep;
}

/** The dialog that creates a private or secret chat, a group, a channel or a bot. */
export function NewChatModal({ onClose, onChatCreated, initialFlow = 'menu' }: NewChatModalProps) {
  // The prop counts only on the first render; changing it later does not move a dialog that is
  // already open.
  const [step, setStep] = useState(initialFlow);
  const back = step !== 'menu' && <IconBtn icon="back" title="Назад" onClick={() => setStep('menu')} />;
  return (
    <Modal title={TITLES[step]} headerStart={back} onClose={onClose}>
      {step === 'menu' && <Menu onPick={setStep} />}
      {(step === 'dm' || step === 'secret') && (
        <NewChatPerson secret={step === 'secret'} onChatCreated={onChatCreated} />
      )}
      {(step === 'group' || step === 'channel' || step === 'bot') && (
        <NewChatForm kind={step} onChatCreated={onChatCreated} />
      )}
    </Modal>
  );
}

/**
 * The `Record` type makes the compiler demand a title for a newly added step.
 */
const TITLES: Record<CreateChatStep, string> = {
  menu: 'Новый чат',
  dm: 'Написать сообщение',
  secret: 'Секретный чат',
  group: 'Новая группа',
  channel: 'Новый канал',
  bot: 'Новый бот',
};

interface Choice {
  step: CreateChatStep;
  icon: IconName;
  tone?: 'green' | 'orange' | 'purple';
  title: string;
  note: string;
}

const CHOICES: Choice[] = [
  { step: 'dm', icon: 'user', title: 'Написать сообщение', note: 'Личная переписка' },
  { step: 'secret', icon: 'lock', tone: 'green', title: 'Секретный чат', note: 'E2EE, ключи не покидают устройство' },
  { step: 'group', icon: 'users', title: 'Новая группа', note: 'Групповой чат' },
  { step: 'channel', icon: 'globe', tone: 'purple', title: 'Новый канал', note: 'Публикации для подписчиков' },
];

const BOT_CHOICE: Choice = {
  step: 'bot',
  icon: 'doc',
  tone: 'orange',
  title: 'Создать бота',
  note: 'Автоматический аккаунт',
};

function Menu({ onPick }: { onPick: (step: CreateChatStep) => void }) {
  // Builds a new array, because pushing into the shared `CHOICES` would add the bot again on each
  // render.
  const choices = useIsDevLog() ? [...CHOICES, BOT_CHOICE] : CHOICES;
  // `step` is taken out to be the key and the argument of `onPick`; the remaining fields become
  // props of the row.
  return choices.map(({ step, ...row }) => <LinkRow key={step} {...row} onClick={() => onPick(step)} />);
}
