/** Shows messages of a chat without the conversation around them, for messages.spec.ts. */

import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import type { Chat } from '../../../src/core/records/chat';
import type { Message } from '../../../src/core/records/message';
import { useChatStore } from '../../../src/core/stores/chat-store';
import { watchUser } from '../../../src/core/user-acts';
import { Bubble } from '../../../src/message/bubble/Bubble';
import type { RowActions } from '../../../src/message/bubble/row-actions';
import { addMissingFunctions } from '../../../src/platform/browser/missing-functions';
import { useStableCallbacks } from '../../../src/ui/hooks/use-stable-callbacks';
import '../../../src/ui/tokens.css';
import '../../../src/ui/base.css';

const CHAT_ID = '1';
/**
 * One shared array for the case without a chat. A new one from each call of the selector would
 * look like a change of the store.
 */
const NO_MESSAGES: Message[] = [];

export interface MessagesPage {
  /** The actions that messages have called since the last call, for example "onReply 3". */
  takeCalls: () => string[];
  /** The messages that were rendered since the last call. */
  takeDrawn: () => string[];
  /**
   * Each message needs an id of its own, because add fills in the other basic fields but not this
   * one.
   */
  add: (...messages: Partial<Message>[]) => void;
}

addMissingFunctions();
watchUser();

let calls: string[] = [];
let drawn: string[] = [];

/**
 * Takes the name first and gives back a handler. It accepts a message or a bare id, so both
 * note("onReply") with message 3 and with "3" record "onReply 3".
 */
const note = (name: string) => (message: Message | string) =>
  void calls.push(`${name} ${typeof message === 'string' ? message : message.id}`);

/**
 * Keeps one proxy for each message object. A new proxy at each rendering would be a changed
 * property for Bubble and would spoil the count of renderings. Entries go when their message does.
 */
const watchedMessages = new WeakMap<Message, Message>();

/** The message with a getter that notes each rendering. Only the rendering reads this field. */
function watched(message: Message): Message {
  const known = watchedMessages.get(message);
  if (known) return known;
  const watcher = new Proxy(message, {
    get: (target, key) => {
      // The read is noted and then passed on, so the bubble gets the true value.
      if (key === 'replyTo') drawn.push(target.id);
      return Reflect.get(target, key);
    },
  });
  watchedMessages.set(message, watcher);
  return watcher;
}

function Messages() {
  const messages = useChatStore(({ chats }) => chats[0]?.messages ?? NO_MESSAGES);
  const [selected, setSelected] = useState<string[]>([]);
  const actions = useStableCallbacks({
    quickActionsOf: (message) => [{ label: 'Ответить', icon: 'reply', onClick: () => note('onReply')(message) }],
    swipeActionOf: (message) => () => note('onReply')(message),
    doubleTapActionOf: (message) => () => note('onQuickReact')(message),
    onContext: note('onContext'),
    onReact: note('onReact'),
    onSelect: (id) => {
      note('onSelect')(id);
      // Works from the latest ids, adding a missing one and removing a present one. Selection mode
      // lasts while any id is left.
      setSelected((ids) => (ids.includes(id) ? ids.filter((selectedId) => selectedId !== id) : [...ids, id]));
    },
  } satisfies RowActions);
  return messages.map((message) => (
    <Bubble
      key={message.id}
      msg={watched(message)}
      chatId={CHAT_ID}
      outgoing={message.from === 'me'}
      selected={selected.includes(message.id)}
      selectMode={selected.length > 0}
      actions={actions}
    />
  ));
}

const add = (...messages: Partial<Message>[]) => {
  for (const message of messages) {
    // Given fields win over these defaults, so a test names only what matters to it.
    const fields = { from: 'them', kind: 'text', text: '', time: '12:00', ...message };
    useChatStore.getState().addMessage(CHAT_ID, fields as Message);
  }
};

const page: MessagesPage = {
  // Empties the array and returns what it held, so each call reports only what is new.
  takeCalls: () => calls.splice(0),
  takeDrawn: () => drawn.splice(0),
  add,
};
Object.assign(window, { messagesPage: page });

// The chat has to exist before messages are added to it, and Messages reads the first chat of the
// store.
useChatStore.getState().upsertChat({ id: CHAT_ID, kind: 'dm', name: 'Анна', messages: [] } as unknown as Chat);
createRoot(document.body.appendChild(document.createElement('main'))).render(<Messages />);
