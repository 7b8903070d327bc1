import { type FocusEvent, memo, useRef, useState } from 'react';
import { emitAppEvent } from '../core/events';
import type { Chat } from '../core/records/chat';
import { mayManage } from '../core/records/chat-rights';
import { hasBackHandler } from '../platform/back-handlers';
import { type MenuPoint, menuPointAbove } from '../ui/menu/context-menu-position';
import { useDelayedFlag } from '../ui/hooks/use-delayed-flag';
import { useEscapeKey } from '../ui/hooks/use-escape-key';
import type { ComposerTools } from './attachments';
import { setComposerMode } from './composer-modes';
import { EditBar, ErrorBanner, ProgressLine, ReplyBar } from './ComposerBars';
import { AttachButton, SendButton, SendMenu } from './ComposerButtons';
import { ComposerEditor } from './ComposerEditor';
import { ComposerModeView } from './ComposerModeView';
import { FormatBar } from './FormatBar';
import { LinkDialog } from './LinkDialog';
import { type ComposerTarget, useComposerSending } from './send-composer-message';
import { useTypingNotices } from './typing-notices';
import { useComposerDraft } from './use-composer-draft';
import { useFocusForReply, useFocusOnOpening, useKeptFocus } from './use-composer-focus';
import { useEditedText } from './use-edited-text';
import { useFormatBar } from './use-format-bar';
import { useTextField } from './use-text-field';
import styles from './Composer.module.css';

export interface ComposerProps extends ComposerTarget {
  chat: Chat;
  /** The text becomes a comment under a channel post. */
  channelCommentMode?: boolean;
  onCancelReply?: () => void;
  /** Starts to edit the user's newest message; false when there is none that may be edited. */
  onEditLast?: () => boolean;
}

/** Where messages are written, at the foot of an open chat. One composer serves one chat. */
export const Composer = memo(function Composer(props: ComposerProps) {
  const refusal = whyNotToWrite(props);
  return refusal ? <p className={styles.notice}>{refusal}</p> : <WritingComposer {...props} />;
});

function whyNotToWrite({ chat, channelCommentMode }: ComposerProps): string | null {
  const isReader = chat.kind === 'channel' && !channelCommentMode && !mayManage(chat);
  if (isReader) return 'Писать сообщения могут только администраторы и владелец';
  if (chat.blockedByMe) return 'Вы заблокировали этого пользователя. Разблокируйте, чтобы написать.';
  if (chat.blockedByThem) return 'Вы не можете написать — пользователь вас заблокировал.';
  return null;
}

function WritingComposer(props: ComposerProps) {
  const { chat, replyTo, replyQuote, editingMsg, onCancelReply, onCancelEdit, onEditLast } = props;
  const [menuPoint, setMenuPoint] = useState<MenuPoint | null>(null);
  const sendButton = useRef<HTMLButtonElement>(null);

  const field = useTextField();
  const notices = useTypingNotices(chat.id);
  const draft = useComposerDraft(chat, field, Boolean(editingMsg));
  const sending = useComposerSending(props, { field, draft, endTyping: notices.endTyping });
  const format = useFormatBar(field, sending.setError);
  const isSlow = useDelayedFlag(sending.isBusy ? `upload:${chat.id}` : null, 4000);
  useEditedText(editingMsg, field, draft);
  useFocusOnOpening(field);
  useKeptFocus(field);
  useFocusForReply(editingMsg ? undefined : replyTo?.id, field);

  useEscapeKey(() => {
    // Dialogs and panels above the chat go first.
    if (hasBackHandler()) return false;
    if (format.isOpen) format.close();
    else if (editingMsg) onCancelEdit?.();
    else if (replyTo) onCancelReply?.();
    else return false;
    return true;
  });

  const handleChange = () => {
    field.follow();
    format.close();
    if (!editingMsg) draft.noteChange();
    if (field.read().trim()) notices.notifyTyping();
  };
  const handleEnter = () => {
    format.close();
    emitAppEvent('chat-composer-focus');
  };
  const handleLeave = ({ currentTarget, relatedTarget }: FocusEvent) => {
    // The keyboard leads into the format bar as well.
    if (!currentTarget.closest('footer')?.contains(relatedTarget)) format.close();
  };
  const handleSend = () => void sending.sendComposerMessage();
  const handleOpenMenu = (point: MenuPoint) => {
    if (!editingMsg) setMenuPoint(point);
  };
  const handleLink = (href: string, hasPreview: boolean) => {
    sending.setLinkPreview(hasPreview);
    format.insertLink(href);
  };

  const tools: ComposerTools = {
    ...props,
    field,
    notices,
    setMode: (mode) => setComposerMode(chat.id, mode),
    setError: sending.setError,
  };
  return (
    <footer className={styles.composer}>
      {sending.error && <ErrorBanner text={sending.error} onClose={() => sending.setError('')} />}
      {editingMsg && <EditBar message={editingMsg} onCancel={onCancelEdit} />}
      {replyTo && !editingMsg && <ReplyBar message={replyTo} quote={replyQuote} onCancel={onCancelReply} />}
      {isSlow && <ProgressLine onCancel={sending.cancelComposerUpload} />}
      {format.isOpen && (
        <FormatBar
          hasSelection={format.hasSelection}
          onCommand={(command) => void format.runFormatBarCommand(command)}
          onLink={format.openLinkDialog}
          onTag={format.applyFormatTag}
        />
      )}
      <div className={styles.row}>
        <AttachButton tools={tools} disabled={sending.isBusy} />
        <ComposerEditor
          field={field}
          isBusy={sending.isBusy}
          onChange={handleChange}
          onSelect={format.followSelection}
          onEnter={handleEnter}
          onLeave={handleLeave}
          onOpenFormatBar={format.open}
          onSend={handleSend}
          onAskHowToSend={() => sendButton.current && handleOpenMenu(menuPointAbove(sendButton.current))}
          onTag={format.applyFormatTag}
          onEditLast={() => !editingMsg && onEditLast?.() === true}
        />
        {field.hasText && (
          <SendButton button={sendButton} disabled={sending.isBusy} onSend={handleSend} onOpenMenu={handleOpenMenu} />
        )}
      </div>
      <ComposerModeView {...tools} />
      {menuPoint && (
        <SendMenu
          {...menuPoint}
          chatName={chat.name}
          onSend={(options) => void sending.sendComposerMessage(options)}
          onClose={() => setMenuPoint(null)}
        />
      )}
      {format.linkTarget && <LinkDialog onInsert={handleLink} onClose={format.closeLinkDialog} />}
    </footer>
  );
}
