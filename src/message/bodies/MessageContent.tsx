import { type ComponentType, memo } from 'react';
import type { Message } from '../../core/records/message';
import { findChat } from '../../core/stores/chat-store';
import { useSwitch } from '../../core/stores/switches';
import { findChatOfMessage } from '../message-chat';
import { MessageText, PlainText } from '../text/MessageText';
import { findPageLink, type PageLink } from '../text/page-link';
import { AttachedFile } from './AttachedFile';
import { BODY_PARTS, type BodyKind, bodyKindOf, captionOf } from './body-kinds';
import { BotButtons } from './BotButtons';
import { ContactCard } from './ContactCard';
import { LinkPreview } from './LinkPreview';
import { LocationBody } from './LocationBody';
import { MediaGroup } from './MediaGroup';
import styles from './MessageContent.module.css';
import { PollCard } from './PollCard';
import { RoundVideo } from './RoundVideo';
import { SingleMedia } from './SingleMedia';
import { StickerBody } from './StickerBody';
import { TextBody } from './TextBody';
import { VoiceMessage } from './VoiceMessage';

export interface MessageContentProps {
  msg: Message;
  chatId?: string;
  /** Whether something stands above the content, such as the author. */
  hasLeadingContext?: boolean;
  /** Whether the media fill the whole bubble. */
  bareMedia?: boolean;
  allowLinkPreviews?: boolean;
  /** Whether media show their size. By default, the settings decide. */
  mediaSizeBadges?: boolean;
}

/** Each kind of body has its own file. All of them take the same props. */
const BODIES: Readonly<Record<BodyKind, ComponentType<MessageContentProps>>> = {
  text: TextBody,
  photo: SingleMedia,
  video: SingleMedia,
  voice: VoiceMessage,
  round: RoundVideo,
  file: AttachedFile,
  attachment: MediaGroup,
  album: MediaGroup,
  sticker: StickerBody,
  location: LocationBody,
  contact: ContactCard,
  poll: PollCard,
};

/** The content of a message without its bubble. */
export const MessageContent = memo(function MessageContent(props: MessageContentProps) {
  const { msg, chatId } = props;
  const { buttons = [] } = msg;
  const kind = bodyKindOf(msg);
  const Body = BODIES[kind];
  const parts = BODY_PARTS[kind];
  const caption = parts.caption ? captionOf(msg, kind) : '';
  const link = useCardLink(props, parts.hasLinkCard ? caption || msg.text : '');
  return (
    <>
      <Body {...props} />
      {caption && (
        <div key={`caption ${caption}`} className={styles.caption} data-selectable-text>
          {parts.caption === 'markup' ? <MessageText raw={caption} /> : <PlainText text={caption} />}
        </div>
      )}
      {link && <LinkPreview key={link.url} {...link} />}
      {parts.hasKeyboard && buttons.length > 0 && <BotButtons msg={msg} chatId={chatId} />}
    </>
  );
});

/** The link that gets a card. In secret chats there is none, because the request would reveal the address. */
function useCardLink({ msg, chatId, allowLinkPreviews = true }: MessageContentProps, text: string): PageLink | null {
  const areWanted = useSwitch('linkPreviews');
  if (!areWanted || !allowLinkPreviews || msg.linkPreviewDisabled) return null;
  const link = findPageLink(text);
  const chat = link && (chatId ? findChat(chatId) : findChatOfMessage(msg.id));
  return chat && chat.kind === 'secret' ? null : link;
}
