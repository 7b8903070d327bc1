import { useState } from 'react';
import type { Chat } from '../core/records/chat';
import { Btn } from '../ui/controls/Btn';
import { Card, CardForm } from '../ui/controls/Card';
import { Input } from '../ui/controls/Input';
import { TextArea } from '../ui/controls/TextArea';
import { hasLoginCharacters, sanitizeLoginInput } from '../chats/login-rules';
import { type Attempt, Refusal } from '../chats/refusals';
import { LinkRow, SwitchRow } from '../ui/controls/Rows';
import { saveChatInfo, setChannelComments, setChatPrivateAccess } from './use-group-settings';

export type GroupSettingsSection = 'main' | 'members' | 'topics' | 'statuses' | 'statistics' | 'invites';

export interface GroupMainPageProps {
  chat: Chat;
  /** Owners and admins. */
  canManage: boolean;
  isOwner: boolean;
  isLoading: boolean;
  counts: { members: number; topics: number; statuses: number; invites: number };
  attempt: Attempt;
  onOpen: (section: GroupSettingsSection) => void;
  onDelete: () => void;
}

/** The first page of a chat's settings: its data, its switches, and the way to the sections. */
export function GroupMainPage({
  chat,
  canManage,
  isOwner,
  isLoading,
  counts,
  attempt,
  onOpen,
  onDelete,
}: GroupMainPageProps) {
  const { id, kind, privateAccess, commentsEnabled } = chat;
  const isChannel = kind === 'channel';
  return (
    <>
      {canManage && <ChatInfoForm chat={chat} isLoading={isLoading} attempt={attempt} />}
      {canManage && (
        <Card>
          <SwitchRow
            icon="lock"
            tone="green"
            title="Частный доступ"
            note="/c ссылка не впускает, вход только по invite-ссылке"
            on={privateAccess === true}
            onChange={(isOn) => void setChatPrivateAccess(id, isOn)}
          />
          {isChannel && (
            <SwitchRow
              icon="reply"
              title="Комментарии к постам"
              note="Показывать под постами кнопку и отдельный чат обсуждения"
              on={commentsEnabled === true}
              onChange={(isOn) => void attempt(() => setChannelComments(id, isOn))}
            />
          )}
        </Card>
      )}
      <Card>
        <LinkRow icon="users" title="Участники" note={counts.members} onClick={() => onOpen('members')} />
        {kind === 'group' && (
          <>
            <LinkRow
              icon="folder"
              tone="orange"
              title="Темы"
              note={counts.topics || ''}
              onClick={() => onOpen('topics')}
            />
            <LinkRow
              icon="check-sq"
              tone="green"
              title="Статусы сообщений"
              note={counts.statuses || ''}
              onClick={() => onOpen('statuses')}
            />
          </>
        )}
        {isChannel && canManage && (
          <LinkRow
            icon="globe"
            tone="purple"
            title="Статистика"
            note="Подписки, география, посты и реакции"
            onClick={() => onOpen('statistics')}
          />
        )}
        {canManage && (
          <LinkRow
            icon="link"
            title="Ссылки-приглашения"
            note={counts.invites || 'Создать и удалить'}
            onClick={() => onOpen('invites')}
          />
        )}
      </Card>
      {isOwner && (
        <Btn variant="danger" icon="trash" onClick={onDelete}>
          {isChannel ? 'Удалить канал' : 'Удалить группу'}
        </Btn>
      )}
    </>
  );
}

const MAX_DESCRIPTION = 4096;

function ChatInfoForm({ chat, isLoading, attempt }: Pick<GroupMainPageProps, 'chat' | 'isLoading' | 'attempt'>) {
  const [title, setTitle] = useState(chat.name);
  const [login, setLogin] = useState(chat.login ?? '');
  // Until somebody types, the field follows the record, whose description arrives later.
  const [typedDescription, setTypedDescription] = useState<string>();
  const [isSaving, setSaving] = useState(false);
  const description = typedDescription ?? chat.description ?? '';
  const isBusy = isLoading || isSaving;
  const isChannel = chat.kind === 'channel';

  const handleSave = async () => {
    if (isBusy || !title.trim()) return;
    setSaving(true);
    await attempt(async () => {
      if (login && !hasLoginCharacters(login)) throw new Refusal('Login: только a-z, 0-9 и _');
      const saved = await saveChatInfo(chat.id, { title, login, description });
      if (saved) setTypedDescription(saved.description ?? '');
    });
    setSaving(false);
  };

  return (
    <Card title="Основные данные">
      <CardForm onSubmit={() => void handleSave()}>
        <Input
          clearable
          placeholder="Название"
          aria-label="Название"
          value={title}
          onChange={(event) => setTitle(event.target.value)}
        />
        <Input
          placeholder={`Login (напр. name.${isChannel ? 'c' : 'g'})`}
          aria-label="Login"
          hint={`Только a-z, 0-9, _ · суффикс .${isChannel ? 'c' : 'g'}`}
          autoCapitalize="none"
          autoComplete="off"
          spellCheck={false}
          value={login}
          onChange={(event) => setLogin(sanitizeLoginInput(event.target.value))}
        />
        <TextArea
          label="Описание"
          placeholder={isChannel ? 'Описание канала' : 'Описание группы'}
          hint={`${description.length} / ${MAX_DESCRIPTION}`}
          rows={4}
          maxLength={MAX_DESCRIPTION}
          disabled={isBusy}
          value={description}
          onChange={(event) => setTypedDescription(event.target.value)}
        />
        <Btn type="submit" disabled={isBusy}>
          {isSaving ? 'Сохранение…' : 'Сохранить'}
        </Btn>
      </CardForm>
    </Card>
  );
}
