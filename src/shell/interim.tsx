/** Stands in while the conversation is being built: takes the real one as soon as its file exists. */

import type { ComponentType } from 'react';
import type { Chat } from '../core/records/chat';
import { late } from '../ui/late';

// oxlint-disable-next-line typescript/no-explicit-any
type AnyComponent = ComponentType<any>;

const load = Object.values(import.meta.glob<{ Conversation: AnyComponent }>('../conversation/Conversation.tsx'))[0];

export const Conversation: AnyComponent = load ? late(async () => (await load()).Conversation) : PlainConversation;

function PlainConversation({ chat, onBack }: { chat: Chat | null; onBack: () => void }) {
  return (
    <div style={{ overflow: 'auto' }}>
      <button type="button" onClick={onBack}>
        Назад
      </button>
      <h2>{chat?.name}</h2>
      {chat?.messages?.map(({ id, text }) => (
        <p key={id}>{text}</p>
      ))}
    </div>
  );
}
