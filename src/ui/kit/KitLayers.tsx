/*
 * Renders a gallery of overlays for trying them out by hand: a context menu, dialogs, toasts, a
 * screen header and a list that grows while it is scrolled. Menus and Dialogs keep in their own
 * state what is open, mount the overlay only while that state says so, and clear it from the
 * overlay's onClose. Toasts holds no state: it calls showInAppToast, and the host that KitPage
 * mounts displays the result. Most handlers do nothing, because only the look and the opening and
 * closing matter here.
 */
import { type MouseEvent, useState } from 'react';
import { AttachmentScreen } from '../layers/AttachmentScreen';
import { Btn } from '../controls/Btn';
import { confirmAction } from '../layers/confirm-action';
import { ConfirmDialog } from '../layers/ConfirmDialog';
import { ContextMenu } from '../menu/ContextMenu';
import type { ContextMenuItem } from '../menu/context-menu-items';
import { IconBtn } from '../controls/IconBtn';
import { showInAppToast } from '../layers/in-app-toast';
import { Input } from '../controls/Input';
import { Modal } from '../layers/Modal';
import { PermissionRequestModal } from '../layers/PermissionRequestModal';
import { ScreenHeader } from '../controls/ScreenHeader';
import { useLoadMoreSentinel } from '../hooks/use-load-more-sentinel';
import { KitCard } from './KitCard';
import styles from './Kit.module.css';

/** Menus, dialogs and toasts, and the scrolling parts of a panel. */
export function KitLayers() {
  return (
    <>
      <Menus />
      <Dialogs />
      <Toasts />
      <KitCard title="Шапка раздела">
        <div className={styles.header}>
          <ScreenHeader
            title="Контакты"
            subtitle="128 человек"
            onBack={() => {}}
            onTitleClick={() => {}}
            actions={<IconBtn icon="search" title="Поиск" />}
          />
        </div>
      </KitCard>
      <EndlessList />
    </>
  );
}

/**
 * Serves where a handler is wanted but its effect does not matter. It can even be the onConfirm of
 * a ConfirmDialog, because that dialog calls onClose itself right after onConfirm and so still
 * goes away.
 */
const nothing = () => {};
/**
 * Covers the different shapes of an item: plain, disabled without a handler, a divider without a
 * label, a submenu in place of onClick, advanced and danger. The last entry discards the result of
 * confirmAction with void, so neither answer changes anything in the gallery.
 */
const MENU: ContextMenuItem[] = [
  { label: 'Ответить', icon: 'back', onClick: nothing },
  { label: 'Закрепить', icon: 'pin', onClick: nothing },
  { label: 'Копировать текст', icon: 'clipboard', onClick: nothing },
  { label: 'Недоступно', icon: 'lock', disabled: true },
  { divider: true },
  { label: 'Переслать', icon: 'send', onClick: nothing },
  {
    label: 'Отключить уведомления',
    icon: 'mute',
    submenu: [
      { label: 'На 1 час', icon: 'clock', onClick: nothing },
      { label: 'Навсегда', icon: 'mute', onClick: nothing },
    ],
  },
  { label: 'Сохранить как заметку', icon: 'note', advanced: true, onClick: nothing },
  { label: 'Скачать', icon: 'download', advanced: true, onClick: nothing },
  { label: 'Удалить', icon: 'trash', danger: true, onClick: () => void confirmAction('Удалить сообщение?', 'Удалить') },
];
const REACTIONS = ['👍', '❤️', '🔥', '😂', '👏', '😢'];

function Menus() {
  // Null means that no menu is mounted. Otherwise the object is spread into ContextMenu, so its
  // field names must stay equal to the names of the props there.
  const [menu, setMenu] = useState<{ x: number; y: number; layout: 'list' | 'grid' } | null>(null);
  // Takes the layout first and returns the event handler, so that both buttons can share it. A
  // click at 120, 80 on the second button stores x 120, y 80 and layout 'grid', measured from the
  // corner of the viewport, not of the scrolled page.
  const openAt = (layout: 'list' | 'grid') => (event: MouseEvent) => {
    // Without this, a right click on the first button would also bring up the browser's own menu.
    event.preventDefault();
    setMenu({ x: event.clientX, y: event.clientY, layout });
  };
  return (
    <KitCard title="Меню">
      <div className={styles.line}>
        <Btn size="sm" variant="secondary" onClick={openAt('list')} onContextMenu={openAt('list')}>
          Меню сообщения
        </Btn>
        <Btn size="sm" variant="secondary" onClick={openAt('grid')}>
          В две колонки
        </Btn>
      </div>
      {menu && (
        <ContextMenu
          {...menu}
          title="Сообщение от Анны"
          items={MENU}
          customizationScope="messages"
          quickReactions={{ emojis: REACTIONS, onReact: nothing, onMore: nothing }}
          onClose={() => setMenu(null)}
        />
      )}
    </KitCard>
  );
}

type DialogName = 'modal' | 'confirm' | 'screen' | 'permission';

function Dialogs() {
  // One value stands for all four dialogs, so two of them can't be open at once.
  const [open, setOpen] = useState<DialogName | null>(null);
  // Kept apart from `open` so that the question can lie above the folder window while that stays
  // mounted. Answering "yes" runs `close` and then onClose, which removes both; answering "no"
  // runs only onClose and leaves the window open.
  const [isNested, setIsNested] = useState(false);
  const close = () => setOpen(null);
  // A plain function called during render, not a component, so it must not use hooks.
  const opener = (name: DialogName, label: string) => (
    <Btn size="sm" variant="secondary" onClick={() => setOpen(name)}>
      {label}
    </Btn>
  );
  return (
    <KitCard title="Диалоги">
      <div className={styles.line}>
        {opener('modal', 'Окно')}
        {opener('confirm', 'Вопрос')}
        {opener('screen', 'Вложение')}
        {opener('permission', 'Разрешение')}
      </div>
      {open === 'modal' && (
        <Modal title="Новая папка" onClose={close}>
          <Input label="Название" defaultValue="Работа" />
          <Btn style={{ marginTop: 16 }} onClick={() => setIsNested(true)}>
            Удалить папку
          </Btn>
        </Modal>
      )}
      {isNested && (
        <ConfirmDialog
          title="Удалить папку?"
          message="Чаты останутся в общем списке."
          onConfirm={close}
          onClose={() => setIsNested(false)}
        />
      )}
      {open === 'confirm' && (
        <ConfirmDialog
          title="Удалить сообщение?"
          message="Оно исчезнет у всех участников."
          onConfirm={nothing}
          onClose={close}
        />
      )}
      {open === 'screen' && (
        <AttachmentScreen title="Новый опрос" onClose={close} footer={<Btn style={{ width: '100%' }}>Отправить</Btn>}>
          <Input label="Вопрос" />
        </AttachmentScreen>
      )}
      {open === 'permission' && <PermissionRequestModal permission="microphone" onClose={close} />}
    </KitCard>
  );
}

/**
 * One toast for each tone. The third passes none, and the host then falls back to 'notice'.
 */
function Toasts() {
  return (
    <KitCard title="Уведомления">
      <div className={styles.line}>
        <Btn size="sm" variant="secondary" onClick={() => showInAppToast({ title: 'Скопировано', tone: 'success' })}>
          Удача
        </Btn>
        <Btn
          size="sm"
          variant="secondary"
          onClick={() =>
            showInAppToast({ title: 'Не удалось отправить', body: 'Проверьте сеть и повторите', tone: 'error' })
          }
        >
          Ошибка
        </Btn>
        <Btn
          size="sm"
          variant="secondary"
          onClick={() => showInAppToast({ title: 'Таво.Чат', body: 'Запрашиваем геопозицию' })}
        >
          Сообщение
        </Btn>
      </div>
    </KitCard>
  );
}

function EndlessList() {
  const [count, setCount] = useState(5);
  // Loading goes on while fewer than 60 rows are shown, but the steps are 10 rows from a start of
  // 5: 5, 15, 25, 35, 45, 55, 65. The list therefore ends at 65 rows, not at 60.
  const sentinel = useLoadMoreSentinel(count < 60, () => setCount(count + 10), count);
  return (
    <KitCard title={`Список, загружено ${count}`}>
      <div className={styles.scroller}>
        {Array.from({ length: count }, (_, index) => (
          <button key={index} type="button" className={styles.entry}>
            Строка {index + 1}
          </button>
        ))}
        <div ref={sentinel} />
      </div>
    </KitCard>
  );
}
