/*
 * Draws the top of the settings window: the chat's picture, a title for the open section, and one
 * button that closes or goes back. A picked photo goes from the hidden input to `handlePicture`,
 * which uploads it through the parent's `attempt`. The parent decides what leaving means; this
 * code just changes the button's label.
 */
import { useRef, useState } from 'react';
import type { Chat } from '../core/records/chat';
import { Avatar } from '../ui/look/Avatar';
import { IconBtn } from '../ui/controls/IconBtn';
import { PictureInput, type PictureInputHandle } from '../ui/controls/PictureInput';
import type { GroupSettingsSection } from './GroupMainPage';
import type { Attempt } from '../ui/layers/use-refusals';
import { changeChatAvatar } from './use-group-settings';
import styles from './GroupSettingsHead.module.css';

interface GroupSettingsHeadProps {
  chat: Chat;
  section: GroupSettingsSection;
  memberCount: number;
  canManage: boolean;
  attempt: Attempt;
  onLeave: () => void;
}

/** Shows the chat and the name of the open page. */
export function GroupSettingsHead({ chat, section, memberCount, canManage, attempt, onLeave }: GroupSettingsHeadProps) {
  const [isUploading, setUploading] = useState(false);
  const isMain = section === 'main';

  // The flag is set before the upload and cleared after it, and it disables the camera button in
  // between. Clearing it relies on `attempt` resolving after a refusal too.
  const handlePicture = async (file: File) => {
    setUploading(true);
    await attempt(() => changeChatAvatar(chat.id, file));
    setUploading(false);
  };

  // The `Record` type requires a title for every section, so a new section without one does not
  // compile.
  const titles: Record<GroupSettingsSection, string> = {
    main: chat.name,
    members: `Участники (${memberCount})`,
    topics: 'Темы',
    statuses: 'Статусы сообщений',
    statistics: 'Статистика канала',
    invites: 'Ссылки-приглашения',
  };
  const kind = chat.kind === 'channel' ? 'Канал' : 'Группа';
  // The upload text replaces the kind of chat on the main page; other sections keep the subtitle
  // "Настройки".
  const mainSubtitle = isUploading ? 'Загрузка фото...' : kind;
  return (
    <header className={styles.head}>
      <div className={styles.picture}>
        <Avatar chat={chat} size={48} />
        {canManage && <PictureButton disabled={isUploading} onPick={(file) => void handlePicture(file)} />}
      </div>
      <div className={styles.text}>
        <h2 className={styles.title}>{titles[section]}</h2>
        <p className={styles.subtitle}>{isMain ? mainSubtitle : 'Настройки'}</p>
      </div>
      {/* Another button, so that whoever has gone back does not have the focus on "Закрыть". */}
      <IconBtn key={String(isMain)} icon="close" title={isMain ? 'Закрыть' : 'Назад'} onClick={onLeave} />
    </header>
  );
}

/**
 * The visible button opens the file picker through the handle of `PictureInput`, so the input
 * itself needs no visible control of its own.
 */
function PictureButton({ disabled, onPick }: { disabled: boolean; onPick: (file: File) => void }) {
  const input = useRef<PictureInputHandle>(null);
  return (
    <>
      <PictureInput ref={input} label="Фото чата" onPick={onPick} />
      <IconBtn
        icon="camera"
        size={14}
        title="Сменить фото"
        disabled={disabled}
        className={styles.camera}
        onClick={() => input.current?.open()}
      />
    </>
  );
}
