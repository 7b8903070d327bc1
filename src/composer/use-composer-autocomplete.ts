import { useEffect, useRef, useState } from 'react';
import { getChat } from '../core/api/chats-api';
import type { Chat } from '../core/records/chat';
import { patchChat } from '../core/stores/chat-store';
import { isNumericId } from '../core/text/ids';
import { textBeforeCaret } from './editor-text';
import type { TextField } from './use-text-field';

/** What the user is searching: a person after "@", a prepared answer after "/", or a bot's command by its button. */
export interface Trigger {
  kind: 'mention' | 'reply' | 'command';
  /** The text between the trigger character and the cursor. */
  query: string;
  /** The line up to the cursor, for which the list has opened. */
  line: string;
}

/** Lets the editor's keys control an open list. */
export interface SuggestionKeys {
  /** Returns false when the list is empty. */
  move: (step: 1 | -1) => boolean;
  select: () => boolean;
}

/** Opens a list when the text before the cursor asks for one. The code of the lists loads at the first use. */
export function useComposerAutocomplete(chat: Chat, field: TextField, isEditing: boolean) {
  const [trigger, setTrigger] = useState<Trigger | null>(null);
  const keys = useRef<SuggestionKeys>(null);
  const commands = useBotCommands(chat);
  const [writes, setWrites] = useState(field.writes);
  // The list belongs to the text for which it has opened. Now the field may show an edited message.
  if (writes !== field.writes) {
    setWrites(field.writes);
    setTrigger(null);
  }

  const readLine = () => (field.ref.current ? textBeforeCaret(field.ref.current) : '');
  const follow = () => {
    const line = readLine();
    setTrigger((open) => (open?.kind === 'command' && findCommand(line)) || findTrigger(line, chat, isEditing));
  };
  const followCursor = () => {
    const line = readLine();
    setTrigger((open) => (open?.line === line ? open : null));
  };
  const toggleCommands = () => {
    const line = readLine();
    const commands = findCommand(line) ?? { kind: 'command', query: '', line };
    setTrigger((open) => (open?.kind === 'command' ? null : commands));
  };

  return {
    trigger: isEditing && trigger?.kind !== 'mention' ? null : trigger,
    keys,
    /** Null also when the cursor has just left the letters for which the list has opened. */
    readKeys: () => (trigger?.line === readLine() ? keys.current : null),
    /** For each change of the text. */
    follow,
    /** For each move of the cursor. It may leave the letters that a name would replace. */
    followCursor,
    close: () => setTrigger(null),
    /** Missing when there are no commands. Then there is no button. */
    commands: commands && !isEditing ? { ...commands, toggle: toggleCommands } : undefined,
  };
}

function findTrigger(line: string, { kind }: Pick<Chat, 'kind'>, isEditing: boolean): Trigger | null {
  const mention = /@([a-z0-9_.]*)$/i.exec(line)?.[1];
  if (mention !== undefined) return { kind: 'mention', query: mention, line };
  const reply = findShortcut(line);
  return reply === undefined || kind === 'bot' || isEditing ? null : { kind: 'reply', query: reply, line };
}

/** A bot's commands stay open while the user writes one. Whoever writes something else has chosen none. */
function findCommand(line: string): Trigger | null {
  const query = line && findShortcut(line);
  return query === undefined ? null : { kind: 'command', query, line };
}

const findShortcut = (line: string): string | undefined => /^\/([\p{L}\p{N}_]*)$/u.exec(line)?.[1];

/** Loads a bot's commands if its chat does not contain them. */
function useBotCommands({ id, kind, botCommands }: Chat): { isLoading: boolean } | undefined {
  const isUnknown = kind === 'bot' && !botCommands && isNumericId(id);
  useEffect(() => {
    if (!isUnknown) return;
    getChat(id).then(
      (chat) => patchChat(id, { botCommands: chat?.botCommands ?? [] }),
      () => {}, // The user can still type commands.
    );
  }, [id, isUnknown]);
  return isUnknown || (kind === 'bot' && botCommands?.length) ? { isLoading: isUnknown } : undefined;
}
