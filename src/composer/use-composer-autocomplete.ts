import { useEffect, useRef, useState } from 'react';
import { getChat } from '../core/api/chats-api';
import type { Chat } from '../core/records/chat';
import { patchChat } from '../core/stores/chat-store';
import { isNumericId } from '../core/text/ids';
import { textBeforeCaret } from './editor-text';
import type { TextField } from './use-text-field';

/** What the user is looking for: a person after "@", an own ready answer after "/", or a bot's command by its button. */
export interface Trigger {
  kind: 'mention' | 'reply' | 'command';
  /** What follows the sign, up to the caret. */
  query: string;
}

/** How the editor's keys reach an open list. */
export interface SuggestionKeys {
  /** False when there is nothing to choose from. */
  move: (step: 1 | -1) => boolean;
  select: () => boolean;
}

/** Notices when the text before the caret asks for a list; the lists themselves come with the first such text. */
export function useComposerAutocomplete(chat: Chat, field: TextField, isEditing: boolean) {
  const [trigger, setTrigger] = useState<Trigger | null>(null);
  const keys = useRef<SuggestionKeys>(null);
  const commands = useBotCommands(chat);

  const follow = () => {
    const next = field.ref.current && findTrigger(textBeforeCaret(field.ref.current), chat, isEditing);
    setTrigger((open) => {
      // A bot's commands stay until one is taken.
      if (!next) return open?.kind === 'command' ? open : null;
      return open?.kind === next.kind && open.query === next.query ? open : next;
    });
  };
  const toggleCommands = () => setTrigger((open) => (open?.kind === 'command' ? null : { kind: 'command', query: '' }));

  return {
    trigger: isEditing && trigger?.kind !== 'mention' ? null : trigger,
    keys,
    follow,
    close: () => setTrigger(null),
    /** For the button: missing where there are no commands. */
    commands: commands && !isEditing ? { ...commands, toggle: toggleCommands } : undefined,
  };
}

function findTrigger(line: string, { kind }: Pick<Chat, 'kind'>, isEditing: boolean): Trigger | null {
  const mention = /@([a-z0-9_.]*)$/i.exec(line)?.[1];
  if (mention !== undefined) return { kind: 'mention', query: mention };
  const reply = /^\/([\p{L}\p{N}_]*)$/u.exec(line)?.[1];
  return reply === undefined || kind === 'bot' || isEditing ? null : { kind: 'reply', query: reply };
}

/** Reads the commands of a bot whose record does not tell them. */
function useBotCommands({ id, kind, botCommands }: Chat): { isLoading: boolean } | undefined {
  const isUnknown = kind === 'bot' && !botCommands && isNumericId(id);
  useEffect(() => {
    if (!isUnknown) return;
    getChat(id).then(
      (chat) => patchChat(id, { botCommands: chat?.botCommands ?? [] }),
      () => {}, // They can be written all the same.
    );
  }, [id, isUnknown]);
  return isUnknown || (kind === 'bot' && botCommands?.length) ? { isLoading: isUnknown } : undefined;
}
