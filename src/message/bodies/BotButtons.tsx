import { useEffect, useState } from 'react';
import type { InlineButton, Message } from '../../core/records/message';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { openExternalUrl } from '../../platform/external-links';
import { cn } from '../../ui/cn';
import styles from './BotButtons.module.css';
import { emojifyText } from '../text/emoji';
import { pressBotButton } from '../message-api';
import { findChatOfMessage } from '../message-chat';

export interface BotButtonsProps {
  msg: Message;
  chatId?: string;
}

/** The buttons of a bot's message, where it has any. */
export function MessageBotButtons({ msg, chatId }: BotButtonsProps) {
  return msg.buttons?.length ? <BotButtons msg={msg} chatId={chatId} /> : null;
}

/** How long a bot is waited for at most. */
const ANSWER_MS = 60_000;

function BotButtons({ msg, chatId }: BotButtonsProps) {
  const [pressed, setPressed] = useState<{ button: InlineButton } | null>(null);

  // The press lasts until the bot has written something, or will not.
  useEffect(() => {
    if (!pressed) return;
    const countMessages = () => (chatId ? findChat(chatId) : findChatOfMessage(msg.id))?.messages?.length ?? 0;
    const release = () => setPressed(null);
    const countBefore = countMessages();
    const timer = setTimeout(release, ANSWER_MS);
    const stopWatching = useChatStore.subscribe(() => countMessages() > countBefore && release());
    return () => {
      clearTimeout(timer);
      stopWatching();
    };
  }, [pressed, chatId, msg.id]);

  const handlePress = async (button: InlineButton) => {
    const data = button.callbackData ?? button.data;
    if (button.url) return openExternalUrl(button.url);
    if (!data || pressed) return;
    const press = { button };
    setPressed(press);
    try {
      await pressBotButton(msg.id, data);
    } catch {
      // The buttons can be pressed again; a bot that wants to say more writes a message.
    }
    setPressed((current) => (current === press ? null : current));
  };

  return (
    <div className={styles.keyboard}>
      {msg.buttons?.map((row, index) => (
        <div key={index} className={cn(styles.row, styles[`of${row.length}`])}>
          {row.map((button, place) => (
            <button
              key={place}
              type="button"
              title={button.text}
              disabled={pressed !== null}
              aria-busy={pressed?.button === button}
              className={cn(styles.button, pressed?.button === button && styles.busy)}
              onClick={(event) => {
                event.stopPropagation();
                void handlePress(button);
              }}
            >
              <span>{emojifyText(button.text, 16)}</span>
            </button>
          ))}
        </div>
      ))}
    </div>
  );
}
