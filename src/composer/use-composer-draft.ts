import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { isPageForeground } from '../core/connection/foreground';
import type { Chat } from '../core/records/chat';
import { placeholderOf } from '../core/records/chat-id';
import { chatChanges, findChat, useChatStore } from '../core/stores/chat-store';
import { entryOf } from '../core/text/values';
import { readLocalValue, storeLocalValue } from '../platform/browser/local-storage';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { movePendingAttachments } from './attaching/trays';
import { ownDraft, sendDraft, useDraftsStore } from './drafts-store';
import { joinTexts } from './join-texts';
import type { TextField } from './use-text-field';
import { hasBegunMessage } from './writing-place';

const PENDING_SHARE_KEY = 'chat-pending-share';

export interface ComposerDraft {
  /** Call this after a change by the user. Each letter is in the draft at once. */
  noteChange: () => void;
  /**
   * Clears the draft, because the text is being sent. If a queue stores the text only later, the device keeps it until
   * `queued` settles.
   */
  handOver: (queued?: Promise<unknown>) => void;
  /** Puts an unsent text back, before the text that was written since. */
  giveBack: (text: string) => void;
  /** Adds a text on a new line. */
  append: (text: string) => void;
  /** Shows the draft in the field again, after it has shown an edited message. */
  show: () => void;
}

interface DraftPlace {
  chat: Chat;
  placeId: string;
  field: TextField;
  isEditing: boolean;
  /** Called when another device has sent or deleted the text. */
  onTaken?: () => void;
}

/**
 * Stores the user's text for a chat or its comments until it is sent. Also shows the text that was written on another
 * device.
 */
export function useComposerDraft({ chat, placeId, field, isEditing, onTaken }: DraftPlace): ComposerDraft {
  const isOwnChange = useRef(false);
  const changeHere = (change: () => void) => {
    isOwnChange.current = true;
    change();
    isOwnChange.current = false;
  };
  const keep = (text: string) => changeHere(() => useDraftsStore.getState().setDraft(placeId, text));

  const noteChange = () => keep(field.read());
  const handOver = (queued?: Promise<unknown>) => {
    if (queued) changeHere(() => void sendDraft(placeId, queued));
    else keep('');
  };
  const read = () => entryOf(useDraftsStore.getState().drafts, placeId) ?? '';
  /** The field follows, unless a message is being edited in it. */
  const change = (next: (draft: string) => string) => keep(next(read()));
  const giveBack = (text: string) => change((draft) => (draft ? `${text}\n${draft}` : text));
  const append = (text: string) => change((draft) => (draft ? `${draft.trim()}\n${text}` : text));
  const show = () => field.write(read());

  const load = useEffectEvent(() => field.write(takeDraft(chat, placeId) ?? takeSharedText(placeId)));
  const follow = useEffectEvent((draft: string) => {
    if (!isEditing) {
      const before = field.read();
      if (!draft && !before.trim()) return;
      field.write(draft);
      // A background tab follows the one where the user writes.
      const isJoined = !isOwnChange.current && before !== '' && draft.endsWith(`\n${before}`);
      if (isJoined && isPageForeground()) tellJoined(chat);
    }
    if (!draft && !isOwnChange.current) onTaken?.();
  });

  const leave = useEffectEvent(() => leaveToPerson(chat, placeId));

  useLayoutEffect(() => {
    load();
    return () => leave();
  }, [placeId]);

  useEffect(
    () =>
      useDraftsStore.subscribe(({ drafts }, before) => {
        const draft = entryOf(drafts, placeId);
        if (draft !== entryOf(before.drafts, placeId)) follow(draft ?? '');
      }),
    [placeId],
  );

  return { noteChange, handOver, giveBack, append, show };
}

/** In a long text, the words that another device has put before the user's own are out of sight, and would be sent unseen. */
const tellJoined = ({ id, name }: Chat): void =>
  showInAppToast({
    id: `draft-joined:${id}`,
    title: name,
    body: 'Перед вашим текстом добавлен текст с другого устройства',
    chatId: id,
  });

/** The chat's draft. It includes the draft and the files from before the first message, when the chat had another id. */
function takeDraft(chat: Chat, placeId: string): string | undefined {
  const { drafts, setDraft } = useDraftsStore.getState();
  const formerId = placeholderOf(chat);
  if (!formerId || formerId === placeId || chat.id !== placeId) return entryOf(drafts, placeId);
  movePendingAttachments(formerId, chat.id);
  const former = entryOf(drafts, formerId);
  if (!former) return entryOf(drafts, placeId);
  // If the chat itself has come back, the service has the same text.
  const both = joinTexts(entryOf(drafts, chat.id) ?? '', former);
  setDraft(formerId, '');
  setDraft(chat.id, both);
  return both;
}

/** If somebody else has deleted the chat, its text and files wait for the next one with this person. */
function leaveToPerson(chat: Chat, placeId: string): void {
  const nextId = placeholderOf(chat);
  // While the service still has the chat, it was deleted here.
  const isLost = !findChat(chat.id) && !chatChanges.accepted(chat.id);
  if (!isLost || !nextId || nextId === placeId || chat.id !== placeId) return;
  movePendingAttachments(placeId, nextId);
  const { drafts, setDraft } = useDraftsStore.getState();
  // If another device has written it, it waits there. Here, it would come back after it was sent.
  const text = ownDraft(placeId);
  if (!text) return;
  setDraft(nextId, joinTexts(entryOf(drafts, nextId) ?? '', text));
  setDraft(placeId, '');
}

// Letters also wait in chats that are not open.
useChatStore.subscribe(({ chats }, before) => {
  if (chats === before.chats) return;
  before.chats.forEach((chat, index) => {
    // Nearly every change leaves the chats at their places, and thousands need no further look.
    const isInPlace = chats[index]?.id === chat.id;
    if (!isInPlace && hasBegunMessage(chat.id) && !findChat(chat.id)) leaveToPerson(chat, chat.id);
  });
});

/** A shared text that waits for the next chat without a draft. */
function takeSharedText(chatId: string): string {
  const text = readLocalValue(PENDING_SHARE_KEY);
  if (text === null) return '';
  useDraftsStore.getState().setDraft(chatId, text);
  storeLocalValue(PENDING_SHARE_KEY, null);
  return text;
}
