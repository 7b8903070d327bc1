/*
 * Renders one form that serves groups, channels and bots, with the differences held in the `FORMS`
 * entry for the kind. The field values live in the draft store and not in component state. An edit
 * goes through `change`, which patches the draft. A submit hands the whole draft to the entry's
 * `submit` function, then empties the draft, while `useChatCreation` passes the new id on or keeps
 * the refusal for display.
 */
import type { FormEvent } from 'react';
import { Announced } from '../../ui/controls/Announced';
import { Btn } from '../../ui/controls/Btn';
import { Input } from '../../ui/controls/Input';
import { TextArea } from '../../ui/controls/TextArea';
import { type NewChatFields, submitNewBot, submitNewChannel, submitNewGroup } from './create-chats';
import { LoginInput } from '../../chats/LoginInput';
import { finishNewChatDraft, type NewChatKind, patchNewChatDraft, useNewChatDraft } from './new-chat-draft';
import { NewGroupMembers } from './NewGroupMembers';
import { RefusalNote } from '../../ui/RefusalNote';
import { useChatCreation } from './use-chat-creation';
import styles from './NewChat.module.css';

interface NewChatFormProps {
  kind: NewChatKind;
  onChatCreated: (chatId: string) => void;
}

/** The name, login and members of a new group, channel or bot. */
export function NewChatForm({ kind, onChatCreated }: NewChatFormProps) {
  // Selects the draft of this kind only. A patch replaces just one kind's object, so edits to
  // another kind do not redraw this form.
  const draft = useNewChatDraft((drafts) => drafts[kind]);
  const { name, login, description, members } = draft;
  const { isBusy, refusal, create, forget } = useChatCreation(onChatCreated);
  const form = FORMS[kind];

  /** Every change clears the old error message. */
  const change = (patch: Partial<NewChatFields>) => {
    forget();
    patchNewChatDraft(kind, patch);
  };

  const handleSubmit = (event: FormEvent) => {
    // Without this the browser would send the form itself and load a new page.
    event.preventDefault();
    void create(async () => {
      // A refusal thrown here skips the next step, so a refused form keeps what was typed. A null
      // id does not throw: the draft is emptied, but `onChatCreated` is not called.
      const chatId = await form.submit(draft);
      // Passes the same object that was submitted, because the draft is compared by identity. If
      // the user typed during the request, the store holds a newer object and that text stays.
      finishNewChatDraft(kind, draft);
      return chatId;
    });
  };

  return (
    <form className={styles.step} onSubmit={handleSubmit}>
      <Input
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the form begins with the name
        autoFocus
        clearable
        placeholder={form.name}
        aria-label={form.name}
        value={name}
        onChange={(event) => change({ name: event.target.value })}
      />
      <LoginInput
        placeholder={form.login}
        aria-label={form.login}
        hint={form.loginHint}
        value={login}
        onChange={(value) => change({ login: value })}
      />
      <Announced>{form.openness && login && <p className={styles.note}>{form.openness}</p>}</Announced>
      {kind === 'group' ? (
        <NewGroupMembers members={members} onChange={(people) => change({ members: people })} />
      ) : (
        <TextArea
          rows={3}
          placeholder={DESCRIPTION}
          aria-label={DESCRIPTION}
          className={styles.description}
          value={description}
          onChange={(event) => change({ description: event.target.value })}
        />
      )}
      <RefusalNote refusal={refusal} />
      <Btn type="submit" disabled={isBusy}>
        {isBusy ? 'Создание…' : form.button}
      </Btn>
    </form>
  );
}

const DESCRIPTION = 'Описание (необязательно)';

interface FormTexts {
  /**
   * Serves as both the placeholder and the accessible label of the field.
   */
  name: string;
  login: string;
  loginHint: string;
  /** What strangers can do as soon as the chat has a login. */
  openness: string | null;
  button: string;
  /**
   * Receives the whole draft and takes what it needs: the group function ignores the description,
   * the channel and bot functions ignore the members.
   */
  submit: (fields: NewChatFields) => Promise<string | null>;
}

const FORMS = {
  group: {
    name: 'Название группы',
    login: 'Login (напр. mygroup.g) — необязательно',
    loginHint: 'Только a-z, 0-9, _ · Суффикс .g для групп',
    openness: 'С логином группу сможет найти и прочитать любой, даже не вступая в неё.',
    button: 'Создать группу',
    submit: submitNewGroup,
  },
  channel: {
    name: 'Название канала',
    login: 'Login (напр. mychannel.c) — необязательно',
    loginHint: 'Только a-z, 0-9, _ · Суффикс .c для каналов',
    openness: 'С логином канал сможет найти и прочитать любой, даже не подписываясь на него.',
    button: 'Создать канал',
    submit: submitNewChannel,
  },
  bot: {
    name: 'Имя бота (любой текст)',
    login: 'Login (напр. mybot.b) — обязательно',
    loginHint: 'Только a-z, 0-9, _ · Суффикс .b для ботов',
    openness: null,
    button: 'Создать бота',
    submit: submitNewBot,
  },
} satisfies Record<NewChatKind, FormTexts>;
