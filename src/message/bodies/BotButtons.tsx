/*
 * Draws the rows of buttons under a bot's message and sends presses to the bot. One piece of
 * state, the press in progress, disables the whole keyboard and marks the pressed button as busy.
 * It is cleared by whichever comes first: the end of the request, a longer message list in the
 * chat, or the time limit. Buttons with an address open it and never enter this state.
 */
import { useEffect, useState } from 'react';
import { errorStatus } from '../../core/api/api-errors';
import type { InlineButton, Message } from '../../core/records/message';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { openExternalUrl } from '../../platform/browser/external-links';
import { toastRefusal } from '../../ui/layers/refusals';
import { shielded } from '../../ui/second-press';
import { cn } from '../../ui/cn';
import styles from './BotButtons.module.css';
import { emojifyText } from '../text/emoji';
import { namesOtherSite, shortLinkLabel } from '../text/link-names';
import { pressBotButton } from '../message-api';
import { findChatOfMessage } from '../message-chat';

interface BotButtonsProps {
  msg: Message;
  chatId?: string;
}

/** After this time the buttons no longer wait for the bot. */
const ANSWER_MS = 60_000;

/** The buttons of a bot's message. */
export function BotButtons({ msg, chatId }: BotButtonsProps) {
  // The button is wrapped in a new object for each press, so two presses of the same button can be
  // told apart.
  const [pressed, setPressed] = useState<{ button: InlineButton } | null>(null);

  // The button stays busy until the bot has written a message or the time is over.
  useEffect(() => {
    if (!pressed) return;
    // The chat is looked up anew on each call, because the count must come from the store's
    // present state. An unknown chat counts as 0 messages.
    const countMessages = () => (chatId ? findChat(chatId) : findChatOfMessage(msg.id))?.messages?.length ?? 0;
    const release = () => setPressed(null);
    const countBefore = countMessages();
    const timer = setTimeout(release, ANSWER_MS);
    const stopWatching = useChatStore.subscribe(() => countMessages() > countBefore && release());
    // Runs also when the press is released, since `pressed` is a dependency, so no timer or
    // subscription outlives its press.
    return () => {
      clearTimeout(timer);
      stopWatching();
    };
  }, [pressed, chatId, msg.id]);

  const handlePress = async (button: InlineButton) => {
    const data = button.callbackData ?? button.data;
    // An address wins over data, and opens even while another press is waiting.
    if (button.url) return openExternalUrl(button.url);
    if (!data || pressed) return;
    const press = { button };
    setPressed(press);
    try {
      await pressBotButton(msg.id, data);
    } catch (error) {
      // The buttons can be pressed again. Other failures are explained by the bot, if it wants to.
      if (errorStatus(error) === 403) toastRefusal('Кнопка не сработала', error);
    }
    // Clears only its own press. If press A runs out of time and B is pressed, a late answer to A
    // finds B in the state and leaves it busy.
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
              title={labelOf(button)}
              disabled={pressed !== null}
              aria-busy={pressed?.button === button}
              className={cn(styles.button, pressed?.button === button && styles.busy)}
              onClick={shielded((event) => {
                event.stopPropagation();
                void handlePress(button);
              })}
            >
              <span>{emojifyText(labelOf(button), 16)}</span>
            </button>
          ))}
        </div>
      ))}
    </div>
  );
}

/**
 * A text that names a different site than the address leads to is replaced by a label made from
 * the address, so the reader sees where the button goes.
 */
const labelOf = ({ text, url }: InlineButton): string =>
  url && namesOtherSite(text, url) ? shortLinkLabel(url) : text;
