/** Stands in while the chat list and the conversation are being built: takes the real ones as soon as their files exist. */

import type { ComponentType } from 'react';
import type { Chat } from '../core/records/chat';
import { Avatar } from '../ui/Avatar';

const found = import.meta.glob(['../chatlist/ChatList.tsx', '../conversation/Conversation.tsx'], { eager: true });

// oxlint-disable-next-line typescript/no-explicit-any
type AnyComponent = ComponentType<any>;

const take = (file: string, name: string) => (found[file] as Record<string, AnyComponent> | undefined)?.[name];

export const ChatList: AnyComponent =
  take('../chatlist/ChatList.tsx', 'ChatList') ??
  function PlainList({ chats, onSelect }: { chats: Chat[]; onSelect: (id: string) => void }) {
    return (
      <div style={{ overflow: 'auto', padding: 8 }}>
        {chats.map((chat) => (
          <button
            key={chat.id}
            type="button"
            onClick={() => onSelect(chat.id)}
            style={{ display: 'flex', gap: 10, alignItems: 'center', width: '100%', height: 64 }}
          >
            <Avatar chat={chat} size={46} />
            <span>
              <b>{chat.name}</b>
              <br />
              {chat.preview}
            </span>
          </button>
        ))}
      </div>
    );
  };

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
