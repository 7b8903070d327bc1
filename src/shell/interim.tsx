/** Stands in while the conversation is being built: takes the real one as soon as its file exists. */

import type { ComponentType } from 'react';
import type { Chat } from '../core/records/chat';

const found = import.meta.glob(['../conversation/Conversation.tsx'], { eager: true });

// oxlint-disable-next-line typescript/no-explicit-any
type AnyComponent = ComponentType<any>;

const take = (file: string, name: string) => (found[file] as Record<string, AnyComponent> | undefined)?.[name];

export const Conversation: AnyComponent =
  take('../conversation/Conversation.tsx', 'Conversation') ??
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
  };
