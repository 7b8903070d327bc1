import { useEffect, useState } from 'react';
import { isPlaceholderId } from '../core/records/chat-id';
import type { Chat } from '../core/records/chat';
import { findChat, useChatStore } from '../core/stores/chat-store';
import { isNumericId } from '../core/text/ids';
import { ProfilePanel } from '../profile/ProfilePanel';
import { openChat } from './navigation/open-chat';
import { openChatWith } from './navigation/open-person';
import { openUserProfile } from './navigation/open-profile';
import { leaveRemovedChat } from './navigation/removed-chat';
import { patchShell, readShell, shownChatId, useShellStore } from './shell-state';
import { useSecondPressShield } from '../ui/second-press';

/** A profile that the user has left, with the id of the profile opened from it. */
interface Step {
  from: Chat;
  to: string;
}

/** The profile that was opened last. "Back" returns through the profiles before it. */
export function ProfileScreen({ onClose }: { onClose: () => void }) {
  useSecondPressShield();
  const chat = useShellStore((state) => state.profileChat);
  const openId = useShellStore(shownChatId);
  const [steps, setSteps] = useState<readonly Step[]>([]);
  // Only a person outlives their chat. Who was removed from a group must not go on reading its members, and what was
  // meant for a secret chat must not reach the ordinary one.
  const isLost = useChatStore(
    ({ chats }) => chat !== null && endsWithChat(chat) && !chats.some(({ id }) => id === chat.id),
  );
  useEffect(() => {
    if (isLost) patchShell({ profileChat: null });
  }, [isLost]);
  if (!chat) return null;

  const last = steps.at(-1);
  const goOn = (userId: string) => {
    openUserProfile(userId);
    const next = readShell().profileChat;
    if (next && next.id !== chat.id) setSteps([...steps, { from: chat, to: next.id }]);
  };
  const goBack = (step: Step) => {
    setSteps(steps.slice(0, -1));
    patchShell({ profileChat: step.from });
  };
  return (
    <ProfilePanel
      chat={chat}
      hideOpenChat={chat.id === openId || (Boolean(chat.peerId) && findChat(openId ?? '')?.peerId === chat.peerId)}
      onClose={onClose}
      onBack={last?.to === chat.id ? () => goBack(last) : undefined}
      onOpenUserProfile={goOn}
      onOpenChat={openChatOf}
      onChatRemoved={leaveRemovedChat}
    />
  );
}

const endsWithChat = ({ id, kind, saved }: Chat): boolean => isNumericId(id) && (kind !== 'dm' || saved === true);

function openChatOf(chat: Chat): void {
  patchShell({ profileChat: null });
  if (isPlaceholderId(chat.id) && chat.peerId) openChatWith(chat.peerId, chat);
  else openChat(chat.id);
}
