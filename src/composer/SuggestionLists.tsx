import { type ReactNode, type Ref, useEffect, useId, useImperativeHandle, useState } from 'react';
import { useQuery } from '@tanstack/react-query';
import { type QuickReply, useQuickReplies } from '../business/quick-replies';
import { isByPointer } from '../core/is-by-pointer';
import type { BotCommand } from '../core/records/chat';
import type { ChatMember } from '../core/records/chat-members';
import { isNumericId } from '../core/text/ids';
import { searchable } from '../core/text/searchable';
import { Face } from '../people/Face';
import { cn } from '../ui/cn';
import type { ComposerTools } from './attachments';
import { membersQuery } from './composer-api';
import { replaceText, selectedRange } from './editor-text';
import type { SuggestionKeys, Trigger } from './use-composer-autocomplete';
import type { TextField } from './use-text-field';
import styles from './SuggestionLists.module.css';

const MAX_MEMBERS = 6;
const MAX_REPLIES = 8;
const PREVIEW_LENGTH = 60;

interface SuggestionListsProps {
  keys: Ref<SuggestionKeys>;
  trigger: Trigger;
  tools: ComposerTools;
  onClose: () => void;
}

/** Suggestions for a few typed letters. The user inserts or sends one by key or press. */
export function SuggestionLists(props: SuggestionListsProps) {
  const List = LISTS[props.trigger.kind];
  return <List {...props} />;
}

const LISTS = { mention: MentionList, reply: QuickReplyList, command: CommandList };

function MentionList({ trigger, keys, tools }: SuggestionListsProps) {
  const { id } = tools.chat;
  const { data: members = [] } = useQuery({ ...membersQuery(id), enabled: isNumericId(id) });
  const found = findMembers(members, trigger.query);
  return (
    <List
      // Another query starts again with the first suggestion marked.
      key={trigger.query}
      tools={tools}
      keys={keys}
      items={found}
      keyOf={(member) => `${member.type}:${member.id}`}
      onSelect={({ login, name }) => replaceTrigger(tools, trigger, `@${login || name} `)}
    >
      {({ id: memberId, name, login, avatar }) => (
        <>
          <Face id={memberId} name={name} avatar={avatar} size={32} />
          <b>{name || login}</b>
          {login && login !== name && <span>@{login}</span>}
        </>
      )}
    </List>
  );
}

function findMembers(members: readonly ChatMember[], query: string): ChatMember[] {
  const wanted = searchable(query);
  const fits = ({ login = '', name }: ChatMember) => [login, name].some((text) => searchable(text).includes(wanted));
  const isMeant = ({ login }: ChatMember) => login?.toLowerCase() === wanted;
  // A login that is written in full stands first: Enter takes the first one.
  return [...members.filter(isMeant), ...members.filter((one) => fits(one) && !isMeant(one))].slice(0, MAX_MEMBERS);
}

function QuickReplyList({ trigger, keys, tools }: SuggestionListsProps) {
  const replies = useQuickReplies();
  const wanted = trigger.query.toLowerCase();
  const found = replies
    .filter(({ shortcut }) => shortcut.toLowerCase().startsWith(wanted))
    // The one whose name is written in full is never left out: Enter takes it.
    .filter(({ shortcut }, place) => place < MAX_REPLIES || shortcut.toLowerCase() === wanted);

  const handleSelect = ({ text, attachments }: QuickReply) => {
    replaceTrigger(tools, trigger, '');
    if (text.trim() || attachments.length > 0) send(tools, text.trim(), attachments);
  };
  return (
    <List
      key={trigger.query}
      tools={tools}
      keys={keys}
      hasPairs
      items={found}
      first={placeOf(
        wanted,
        found.map(({ shortcut }) => shortcut.toLowerCase()),
      )}
      keyOf={({ id }) => id}
      onSelect={handleSelect}
    >
      {({ shortcut, text }) => (
        <>
          <b>/{shortcut}</b>
          <span>{text.length > PREVIEW_LENGTH ? `${text.slice(0, PREVIEW_LENGTH)}…` : text}</span>
        </>
      )}
    </List>
  );
}

function CommandList({ trigger, keys, tools, onClose }: SuggestionListsProps) {
  const { botCommands: commands = [] } = tools.chat;
  const handleSelect = ({ command }: BotCommand) => {
    if (trigger.line === `/${trigger.query}`) replaceTrigger(tools, trigger, '');
    send(tools, command.startsWith('/') ? command : `/${command}`);
    onClose();
  };
  return (
    <List
      key={trigger.query}
      tools={tools}
      keys={keys}
      hasPairs
      items={commands}
      first={placeOf(
        trigger.query.toLowerCase(),
        commands.map(({ command }) => nameOf(command)),
      )}
      keyOf={({ command }) => command}
      onSelect={handleSelect}
    >
      {({ command, description }) => (
        <>
          <b>/{nameOf(command)}</b>
          <span>{description}</span>
        </>
      )}
    </List>
  );
}

/** The place of the typed name, or else of the first one that begins like it. -1 if there is none. */
function placeOf(typed: string, names: readonly string[]): number {
  const place = names.indexOf(typed);
  return place < 0 ? names.findIndex((name) => name.startsWith(typed)) : place;
}

const nameOf = (command: string): string => command.replace(/^\//, '');

interface ListProps<T> {
  tools: ComposerTools;
  keys: Ref<SuggestionKeys>;
  items: readonly T[];
  keyOf: (item: T) => string;
  onSelect: (item: T) => void;
  /** The place of the suggestion that is marked at first. With -1 there is none, and Enter sends what is written. */
  first?: number;
  /** Whether the list has two columns: a short name and its explanation. */
  hasPairs?: boolean;
  children: (item: T) => ReactNode;
}

function List<T>({ tools, keys, items, keyOf, onSelect, first = 0, hasPairs, children }: ListProps<T>) {
  const id = useId();
  const [marked, setMarked] = useState<number>();
  const active = Math.min(marked ?? first, items.length - 1);
  useImperativeHandle(keys, () => ({
    move: (step) => {
      if (items.length === 0) return false;
      const from = Math.max(active, step === 1 ? -1 : 0);
      const next = (from + step + items.length) % items.length;
      setMarked(next);
      document.getElementById(`${id}${next}`)?.scrollIntoView({ block: 'nearest' });
      return true;
    },
    select: () => {
      const item = items[active];
      if (item) onSelect(item);
      return item !== undefined;
    },
  }));
  useSpokenOption(tools.field, items[active] ? `${id}${active}` : null);
  if (items.length === 0) return null;

  return (
    <div ref={showMarked} role="listbox" aria-label="Подсказки" className={cn(styles.list, hasPairs && styles.pairs)}>
      {items.map((item, index) => (
        <button
          key={keyOf(item)}
          type="button"
          id={`${id}${index}`}
          role="option"
          aria-selected={index === active}
          tabIndex={-1}
          className={cn(index === active && styles.active)}
          onPointerMove={() => setMarked(index)}
          // The text keeps the focus.
          onMouseDown={(event) => {
            event.preventDefault();
            if (event.button === 0) onSelect(item);
          }}
          // Voice control and some screen readers only click.
          onClick={(event) => !isByPointer(event) && onSelect(item)}
        >
          {children(item)}
        </button>
      ))}
    </div>
  );
}

/** For a list that has just opened. Later, only keys scroll it: what the mouse or a finger marks must not move away from there. */
function showMarked(list: HTMLElement | null): void {
  list?.querySelector('[aria-selected=true]')?.scrollIntoView({ block: 'nearest' });
}

/** The text keeps the focus, so it tells screen readers which suggestion is marked. */
function useSpokenOption({ ref }: TextField, optionId: string | null): void {
  useEffect(() => {
    const editor = ref.current;
    if (optionId) editor?.setAttribute('aria-activedescendant', optionId);
    return () => editor?.removeAttribute('aria-activedescendant');
  }, [ref, optionId]);
}

/** Replaces the trigger character and the letters after it. The other text stays. */
function replaceTrigger({ field }: ComposerTools, { query }: Trigger, text: string): void {
  const editor = field.ref.current;
  if (!editor) return;
  const { from } = selectedRange(editor);
  replaceText(editor, { from: from - query.length - 1, to: from }, text);
}

function send({ onSend, replyTo }: ComposerTools, text: string, attachments: QuickReply['attachments'] = []): void {
  // A failed message stays in the chat and shows its error there.
  void onSend?.(text, attachments, replyTo?.id);
}
