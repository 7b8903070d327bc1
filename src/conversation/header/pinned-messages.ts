import { useEffect, useMemo, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { Chat, PinnedMessageRef } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { isEncryptedText } from '../../core/secret/cipher';
import { decryptTextFromPeer } from '../../core/secret/peer-keys';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { pinnedKindLabel } from '../../core/text/kind-labels';
import { previewText } from '../../core/text/preview-text';
import { hasSameEntries } from '../../core/text/same-data';

const LINE_LENGTH = 140;

const findLoaded = ({ messages }: Chat, id: string): Message | undefined =>
  messages?.find((message) => message.id === id);

/** The pins of the chat itself, or those among the comments on a post. */
export function pinnedMessagesForThread(chat: Chat, parentMessageId: string | null): PinnedMessageRef[] {
  const parentOf = (pin: PinnedMessageRef) => pin.parentMessageId ?? findLoaded(chat, pin.id)?.parentMessageId ?? '';
  return (chat.pinnedMessages ?? []).filter((pin) => parentOf(pin) === (parentMessageId ?? ''));
}

/** The place of a new pin, or else of the one that was shown before. If that pin is gone, the place where it was. */
export function pinnedIndexFor(
  pins: readonly PinnedMessageRef[],
  before: readonly PinnedMessageRef[],
  shownIndex: number,
): number {
  const added = pins.findIndex(({ id }) => before.every((pin) => pin.id !== id));
  if (added >= 0) return added;
  const index = pins.findIndex(({ id }) => id === before[shownIndex]?.id);
  return index < 0 ? Math.max(0, Math.min(shownIndex, pins.length - 1)) : index;
}

/** One line for a pin: its text, or else its kind. */
export function pinnedLine(chat: Chat, pin: PinnedMessageRef, decrypted: string | undefined): string {
  const loaded = findLoaded(chat, pin.id);
  const texts = [loaded?.text, pin.body, decrypted];
  const text = texts.find((one) => one && !isEncryptedText(one));
  const kind = loaded && loaded.kind !== 'text' ? loaded.kind : pin.attachmentKind;
  return previewText(text, LINE_LENGTH) || pinnedKindLabel(kind) || 'Зашифрованное сообщение';
}

/** The chat with only its pinned messages. Loaded ones also have the edit that the user has just written. */
export function useChatWithPinnedMessages(chat: Chat): Chat {
  const pinnedIds = useMemo(() => new Set(chat.pinnedMessages?.map(({ id }) => id)), [chat]);
  const messages = useChatStore(
    useShallow(() => (pinnedIds.size > 0 ? findChat(chat.id)?.messages?.filter(({ id }) => pinnedIds.has(id)) : null)),
  );
  return useMemo(() => ({ ...chat, messages: messages ?? [] }), [chat, messages]);
}

/** The pin that the banner shows: a new one at once. It stays the same when others go. */
export function usePinnedBannerIndex(pins: readonly PinnedMessageRef[]) {
  const [remembered, setRemembered] = useState({ pins, index: 0 });
  const index = pinnedIndexFor(pins, remembered.pins, remembered.index);
  if (!hasSameEntries(pins, remembered.pins)) setRemembered({ pins, index });
  /** Goes to the next or the previous pin. After the last one comes the first. */
  const step = (by: number) => setRemembered({ pins, index: (index + by + pins.length) % pins.length });
  return { index, step };
}

/** The decrypted texts of a secret chat's pins, by message id. */
export function useDecryptedPins(peerId: string | undefined, pins: readonly PinnedMessageRef[]): Map<string, string> {
  const [texts, setTexts] = useState(() => new Map<string, string>());
  const encrypted = useMemo(() => pins.filter(({ body }) => isEncryptedText(body)), [pins]);
  useEffect(() => {
    if (!peerId || encrypted.length === 0) return;
    let isWanted = true;
    const decrypt = async ({ id, body }: PinnedMessageRef) => [id, await decryptTextFromPeer(body, peerId)] as const;
    Promise.all(encrypted.map(decrypt)).then(
      (entries) => isWanted && setTexts(new Map(entries)),
      () => undefined, // The banner says that the message is encrypted.
    );
    return () => {
      isWanted = false;
    };
  }, [peerId, encrypted]);
  return texts;
}
