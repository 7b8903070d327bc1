/*
 * Draws the first settings page of a chat and keeps no state of its own. Typed text goes to the
 * parent's `info` and is sent when the form is submitted, while a switch sends its change at once.
 * The rows for other sections just pass a section name to `onOpen`. What is visible depends on
 * three things: the right to manage, ownership, and whether the chat is a group or a channel.
 */
import type { Chat } from '../core/records/chat';
import { Btn } from '../ui/controls/Btn';
import { Card, CardForm } from '../ui/controls/Card';
import { IconBtn } from '../ui/controls/IconBtn';
import { Input } from '../ui/controls/Input';
import { Notice } from '../ui/controls/Notice';
import { TextArea } from '../ui/controls/TextArea';
import { LoginInput } from '../chats/LoginInput';
import { confirmAction } from '../ui/layers/confirm-action';
import { useToastIfLeft } from '../ui/layers/refusals';
import type { Attempt } from '../ui/layers/use-refusals';
import { LinkRow, SwitchRow } from '../ui/controls/Rows';
import type { useChatInfo } from './use-chat-info';
import { setChannelComments, setChatPrivateAccess } from './use-group-settings';

/**
 * The panel compares these names to choose a section, and the head has a title for each. A new
 * name needs an entry in that title table, or the types no longer match.
 */
export type GroupSettingsSection = 'main' | 'members' | 'topics' | 'statuses' | 'statistics' | 'invites';

interface GroupMainPageProps {
  chat: Chat;
  /** True for owners and admins. */
  canManage: boolean;
  isOwner: boolean;
  isLoading: boolean;
  /**
   * Zero topics or statuses show as an empty note, and zero invites as a hint. The member count is
   * shown even when it is 0.
   */
  counts: { members: number; topics: number; statuses: number; invites: number };
  /** The parent keeps this state, so that typed text survives a visit to another section. */
  info: ReturnType<typeof useChatInfo>;
  attempt: Attempt;
  onOpen: (section: GroupSettingsSection) => void;
  onDelete: () => void;
}

/** The first page of a chat's settings: its data, its switches, and links to the sections. */
export function GroupMainPage({
  chat,
  canManage,
  isOwner,
  isLoading,
  counts,
  info,
  attempt,
  onOpen,
  onDelete,
}: GroupMainPageProps) {
  const { id, kind, privateAccess, commentsEnabled } = chat;
  // Any kind other than `channel` gets the wording for groups, but the rows for topics and
  // statuses require exactly `group`.
  const isChannel = kind === 'channel';
  const toastIfLeft = useToastIfLeft();
  // Closing a chat to strangers needs no question. Opening it does, because its messages then
  // become readable without joining. If the user declines, nothing is sent, and the switch keeps
  // showing `chat.privateAccess`.
  const handlePrivateAccess = async (isOn: boolean) => {
    const question = isChannel ? CHANNEL_QUESTION : GROUP_QUESTION;
    if (!isOn && !(await confirmAction(question, 'Открыть'))) return;
    // On this page, the switch itself shows that the change was undone.
    const failure = isOn ? 'Чат не стал частным' : 'Чат остался частным';
    // The request is not awaited and the caller discards the promise, so a rejection has to be
    // caught here. The text depends on the direction: a failed switch to private says that the
    // chat did not become private.
    setChatPrivateAccess(id, isOn).catch((error: unknown) => toastIfLeft(failure, error));
  };
  // Both switches compare with `true`, so a flag that is not known yet shows as off.
  return (
    <>
      {canManage && <ChatInfoForm isChannel={isChannel} isLoading={isLoading} info={info} />}
      {canManage && (
        <Card>
          <SwitchRow
            icon="lock"
            tone="green"
            title="Частный доступ"
            note="/c ссылка не впускает, вход только по invite-ссылке"
            on={privateAccess === true}
            onChange={(isOn) => void handlePrivateAccess(isOn)}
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

const GROUP_QUESTION = 'Открыть группу для всех? Любой сможет найти её и прочитать всю переписку, не вступая в группу.';
const CHANNEL_QUESTION =
  'Открыть канал для всех? Любой сможет найти его и прочитать все публикации, не подписываясь на канал.';

/**
 * Serves both as the limit of the field and in the counter below it, such as "120 / 4096". The
 * counter uses the string's `length`, so one emoji can add 2 or more.
 */
const MAX_DESCRIPTION = 4096;
/**
 * Pairs each field of the form with the name shown in the notice about unsaved text. The order
 * here is the order in that notice.
 */
const FIELDS = [
  ['title', 'название'],
  ['login', 'login'],
  ['description', 'описание'],
] as const;

type ChatInfoFormProps = Pick<GroupMainPageProps, 'isLoading' | 'info'> & { isChannel: boolean };

/**
 * Edits the title, login and description through `info`, which holds the shown values as well as
 * the text that was not saved. The notice offers two ways out: `settleUnsaved(true)` to bring that
 * text back, and `settleUnsaved(false)` to drop it.
 */
function ChatInfoForm({ isChannel, isLoading, info }: ChatInfoFormProps) {
  const { shown, change, save, isSaving, unsaved, settleUnsaved } = info;
  // Disables the description and the submit button, and is checked again in `onSubmit` before
  // `save` runs. The title and login fields do not depend on it.
  const isBusy = isLoading || isSaving;
  // Tests whether the key exists, not its value, so a field that the user had emptied is listed
  // too. For example, `{ login: '', title: 'A' }` gives "название, login".
  const unsavedFields = FIELDS.filter(([field]) => field in unsaved).map(([, name]) => name);
  return (
    <Card title="Основные данные">
      {unsavedFields.length > 0 && (
        <Notice state="empty" title={`Не сохранено: ${unsavedFields.join(', ')}`}>
          <Btn size="sm" variant="soft" onClick={() => settleUnsaved(true)}>
            Вернуть
          </Btn>
          <IconBtn icon="close" title="Забыть текст" size={18} onClick={() => settleUnsaved(false)} />
        </Notice>
      )}
      <CardForm onSubmit={() => void (isBusy || save())}>
        <Input
          clearable
          placeholder="Название"
          aria-label="Название"
          value={shown.title}
          onChange={(event) => change('title', event.target.value)}
        />
        <LoginInput
          placeholder={`Login (напр. name.${isChannel ? 'c' : 'g'})`}
          aria-label="Login"
          hint={`Только a-z, 0-9, _ · суффикс .${isChannel ? 'c' : 'g'}`}
          value={shown.login}
          onChange={(login) => change('login', login)}
        />
        <TextArea
          label="Описание"
          placeholder={isChannel ? 'Описание канала' : 'Описание группы'}
          hint={`${shown.description.length} / ${MAX_DESCRIPTION}`}
          rows={4}
          maxLength={MAX_DESCRIPTION}
          disabled={isBusy}
          value={shown.description}
          onChange={(event) => change('description', event.target.value)}
        />
        <Btn type="submit" disabled={isBusy || !shown.title.trim()}>
          {isSaving ? 'Сохранение…' : 'Сохранить'}
        </Btn>
      </CardForm>
    </Card>
  );
}
