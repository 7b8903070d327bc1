/*
 * Shows a sample conversation with the app's own header and bubbles, and a composer that appends
 * to the list. The messages belong to the parent and come back through props after onWrite, so
 * they outlive this component, while the unsent draft is lost when it unmounts. Calls, the profile
 * and attachments get a handler that does nothing.
 */
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { ConversationHeader } from '../../conversation/header/ConversationHeader';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { Bubble } from '../../message/bubble/Bubble';
import { IconBtn } from '../../ui/controls/IconBtn';
import { previewNoop } from './theme-preview-data';
import styles from './ThemePreview.module.css';

interface PreviewChatProps {
  chat: Chat;
  messages: readonly Message[];
  onWrite: (messages: readonly Message[]) => void;
  onBack: () => void;
}

export function PreviewChat({ chat, messages, onWrite, onBack }: PreviewChatProps) {
  const [text, setText] = useState('');
  const list = useRef<HTMLDivElement>(null);
  // Runs after the new bubbles are in the DOM but before the browser paints, so scrollHeight
  // includes them and the list doesn't visibly jump.
  useLayoutEffect(() => {
    list.current?.scrollTo({ top: list.current.scrollHeight });
  }, [messages]);

  const handleSend = () => {
    const written = text.trim();
    if (!written) return;
    // The length makes a unique key as long as the list only grows: three sample messages give
    // theme-preview-local-3, and the next one ends in 4.
    const id = `theme-preview-local-${messages.length}`;
    onWrite([...messages, { id, from: 'me', kind: 'text', text: written, time: '12:33', status: 'read' }]);
    setText('');
  };
  const handleKeyDown = (event: KeyboardEvent) => {
    // Shift+Enter falls through to the textarea and starts a new line. A plain Enter is cancelled
    // even when the text is blank, so it never adds a line break.
    if (event.key !== 'Enter' || event.shiftKey) return;
    event.preventDefault();
    handleSend();
  };

  return (
    <>
      <ConversationHeader
        isInsideChat
        chat={chat}
        baseStatusLine={{ text: chat.kind === 'group' ? '5 участников' : 'в сети' }}
        beginCall={previewNoop}
        onBack={onBack}
        onOpenProfile={previewNoop}
      />
      <div ref={list} className={styles.messages}>
        {messages.map((message) => (
          <Bubble
            key={message.id}
            forceRead
            msg={message}
            chatId={chat.id}
            outgoing={message.from === 'me'}
            allowLinkPreviews={false}
          />
        ))}
      </div>
      <div className={styles.composer}>
        <IconBtn icon="attach" aria-label="Вложения в предпросмотре" onClick={previewNoop} />
        <textarea
          rows={1}
          aria-label="Пробное сообщение"
          placeholder="Сообщение"
          value={text}
          onChange={({ target }) => setText(target.value)}
          onKeyDown={handleKeyDown}
        />
        <IconBtn
          icon="send"
          aria-label="Добавить сообщение в предпросмотр"
          className={styles.send}
          onClick={handleSend}
        />
      </div>
    </>
  );
}
