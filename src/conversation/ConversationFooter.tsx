import { memo } from 'react';
import { useStore } from 'zustand';
import type { Chat } from '../core/records/chat';
import type { Message } from '../core/records/message';
import { Composer, type ComposerProps } from '../composer/Composer';
import { writingPlaceOf } from '../composer/writing-place';
import { isPublicPreviewOnly } from '../core/records/chat-rights';
import { SelectionActions } from './actions/SelectionActions';
import type { ConversationView } from './view/conversation-view';
import { BlockedBar, BotStartBar, DeletedPostBar, JoinBar } from './FooterBars';

interface ConversationFooterProps extends ComposerProps {
  chat: Chat;
  view: ConversationView;
  /** Null when the user is not selecting messages. */
  selected: readonly Message[] | null;
  /** Sends the first message to a bot, while its chat is empty. */
  startBot?: () => Promise<boolean>;
}

/** What stands below the messages: the composer, or the step that the chat asks for before the user can write. */
export const ConversationFooter = memo(function ConversationFooter(props: ConversationFooterProps) {
  const { chat, selected } = props;
  return (
    <>
      {isBlocked(chat) && !selected && <BlockedBar chat={chat} />}
      <JoinBar chat={chat} isPreview={isPublicPreviewOnly(chat)} />
      <WritingPlace {...props} />
    </>
  );
});

const isBlocked = ({ blockedByThem, blockedByMe }: Chat): boolean => Boolean(blockedByThem || blockedByMe);

function WritingPlace({ view, selected, startBot, ...composer }: ConversationFooterProps) {
  const { chat, channelCommentMode } = composer;
  const isPostGone = useStore(view.comments.state, (thread) => thread.isPostGone);
  if (isPublicPreviewOnly(chat) && !channelCommentMode) return null;
  if (selected) return <SelectionActions view={view} messages={selected} />;
  if (isBlocked(chat)) return null;
  if (isPostGone) return <DeletedPostBar placeId={writingPlaceOf(chat.id, composer.sendContext)} />;
  if (startBot) return <BotStartBar chatId={chat.id} onStart={startBot} />;
  return <Composer key={composer.sendContext?.parentMessageId} {...composer} />;
}
