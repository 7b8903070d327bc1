/*
 * Shows the field for writing in a chat, or a notice that says why the user may not write. The
 * text field, the draft, the attachments and the sending each have a hook, and `WritingComposer`
 * joins them by handing the same `field`, `tools` and `draft` to those that need them. Changes in
 * the editor go from here to the draft or the edit, to the suggestions and to the typing notices.
 * Pressing send goes to the edit first, and to a new message if there is none.
 */
import { type FocusEvent, memo, type MouseEvent, useEffect, useRef, useState } from 'react';
import { emitAppEvent } from '../core/events';
import type { Chat } from '../core/records/chat';
import { mayManage } from '../core/records/chat-rights';
import { hasBackHandler } from '../platform/browser/back-handlers';
import { HiddenNews } from '../ui/controls/HiddenNews';
import { type MenuPoint, menuPointAbove } from '../ui/menu/context-menu-position';
import { useEscapeKey } from '../ui/hooks/use-escape-key';
import { late, lateDialog, Nothing } from '../ui/layers/late';
import { describeFile } from './attaching/pending-attachments';
import { usePendingAttachments } from './attaching/trays';
import { useFileDrop } from './attaching/use-file-drop';
import { isRecordingMode, setComposerMode, useComposerMode } from './composer-modes';
import { EditUploadLine, EditBar, ErrorBanner, ReplyBar } from './ComposerBars';
import { AttachButton, CommandsButton, LayoutButton, PickerButton, SendButton, VoiceButton } from './ComposerButtons';
import { ComposerEditor } from './ComposerEditor';
import { ComposerModeView } from './ComposerModeView';
import { hasAlbum } from './queue-new-message';
import { FootNotice } from './FootNotice';
import { FormatBar } from './FormatBar';
import { LinkDialog } from './LinkDialog';
import { usePendingShare } from './sharing/use-pending-share';
import { type ComposerTarget, useComposerSending } from './send-composer-message';
import { SendMenu } from './SendMenu';
import { useTypingNotices } from './typing-notices';
import { useComposerAutocomplete } from './use-composer-autocomplete';
import { useComposerDraft } from './use-composer-draft';
import { useComposerFocus, useFocusAfterRecording, useFocusForReply, useTypedWords } from './use-composer-focus';
import { useComposerPicker } from './use-composer-picker';
import { useComposerTools } from './use-composer-tools';
import { useEditedText } from './use-edited-text';
import { useFormatBar } from './use-format-bar';
import { useSuggestionsAhead } from './use-suggestions-ahead';
import { useTextField } from './use-text-field';
import { writingPlaceOf } from './writing-place';
import styles from './Composer.module.css';

export interface ComposerProps extends ComposerTarget {
  chat: Chat;
  /** The message becomes a comment on a channel post. */
  channelCommentMode?: boolean;
  /** Starts to edit the user's newest message. Returns false when no message can be edited. */
  onEditLast?: () => boolean;
}

const PendingAttachmentsTray = late(
  () => import('./attaching/PendingAttachmentsTray').then((module) => module.PendingAttachmentsTray),
  Nothing,
);
const SuggestionLists = late(() => import('./SuggestionLists').then((module) => module.SuggestionLists), Nothing);
const PermissionRequestModal = lateDialog(() =>
  import('../ui/layers/PermissionRequestModal').then((module) => module.PermissionRequestModal),
);

/** The field for new messages, at the end of an open chat. Each chat has its own composer. */
export const Composer = memo(function Composer(props: ComposerProps) {
  // The choice is made outside `WritingComposer`, because its hooks may not be skipped by an early
  // return. When a refusal appears, that component is unmounted and its local state is lost.
  const refusal = whyNotToWrite(props);
  return refusal ? <FootNotice className={styles.notice}>{refusal}</FootNotice> : <WritingComposer {...props} />;
});

/**
 * The first reason that applies is shown. Comments on a post pass the check for channels, since
 * `channelCommentMode` turns it off, but the blocks below still count for them.
 */
function whyNotToWrite({ chat, channelCommentMode }: ComposerProps): string | null {
  const isReader = chat.kind === 'channel' && !channelCommentMode && !mayManage(chat);
  if (isReader) return 'Писать сообщения могут только администраторы и владелец';
  if (chat.blockedByMe) return 'Вы заблокировали этого пользователя. Разблокируйте, чтобы написать.';
  if (chat.blockedByThem) return 'Вы не можете написать — пользователь вас заблокировал.';
  return null;
}

function WritingComposer(props: ComposerProps) {
  const { chat, replyTo, replyQuote, isReplyKept, editingMsg, onCancelReply, onEditLast } = props;
  // `null` means that the menu is closed. Otherwise it holds where the menu opens and whether it
  // begins with the choice of a date.
  const [sendMenu, setSendMenu] = useState<{ point: MenuPoint; startsWithDate: boolean } | null>(null);
  const footer = useRef<HTMLElement>(null);
  const sendButton = useRef<HTMLButtonElement>(null);
  const isEditing = Boolean(editingMsg);

  const field = useTextField();
  const notices = useTypingNotices(chat.id);
  const { tools, missingPermission, closePermission } = useComposerTools({
    ...props,
    // Stickers and the like cannot become a part of the edited message.
    onSend: isEditing ? undefined : props.onSend,
    field,
    notices,
  });
  // One error line serves the tools, the sending and the format bar: all get the same `setError`,
  // so a newer message replaces the one on display.
  const { trayId, error, setError } = tools;
  const placeId = writingPlaceOf(chat.id, props.sendContext);
  // The service keeps no answered message with a draft. So the answer ends here with the text that belonged to it.
  const draft = useComposerDraft({ chat, placeId, field, isEditing, onTaken: onCancelReply });
  const sending = useComposerSending(props, { field, trayId, draft, endTyping: notices.endTyping, setError });
  const format = useFormatBar(field, setError);
  const suggestions = useComposerAutocomplete(chat, field, isEditing);
  useSuggestionsAhead(chat, SuggestionLists.preload);
  const files = usePendingAttachments(trayId);
  // Decides between the send button and the voice button. Editing counts even with an empty field,
  // so the voice button does not appear in the middle of an edit.
  const canSend = field.hasText || files.length > 0 || isEditing;
  // While recording, the row is hidden but stays mounted, so the editor and its text are still
  // there afterwards.
  const isRecording = isRecordingMode(useComposerMode(chat.id));
  // Dropped and pasted files both come through here, so they are described in the same way before
  // they reach the tray.
  const attachFiles = (chosen: readonly File[]) => tools.attach(chosen.map(describeFile));
  const dropOverlay = useFileDrop(footer, attachFiles);
  const edit = useEditedText({ ...props, chatId: chat.id, field, draft });
  usePendingShare(tools, draft.append);
  useComposerPicker(tools);
  useComposerFocus(chat, placeId, field);
  useTypedWords(field, canSend);
  useFocusAfterRecording(isRecording, field);
  useFocusForReply(isReplyKept ? undefined : replyTo, field);
  // When the user leaves the chat, pickers and recordings close. The text and the files stay.
  useEffect(() => () => setComposerMode(chat.id, 'text'), [chat.id]);

  useEscapeKey(
    () => {
      // Dialogs and panels above the chat handle the key first.
      if (hasBackHandler()) return false;
      // One press closes one thing, the innermost first. With suggestions open during an edit, the
      // first press closes the list and the second cancels the edit. An edit comes before an
      // answer, just as its bar hides the answer's bar.
      if (format.isOpen) format.close();
      else if (suggestions.trigger) suggestions.close();
      else if (editingMsg) edit.cancel();
      else if (replyTo) onCancelReply?.();
      else return false;
      // `true` says that the key has been used up. The branches that return `false` had nothing to
      // close here.
      return true;
    },
    { inner: true },
  );

  const handleChange = () => {
    field.follow();
    format.close();
    suggestions.follow();
    // An edited text must not be noted as the draft of a new message, so each change goes to one
    // of the two.
    (isEditing ? edit : draft).noteChange();
    // Spaces and line breaks alone do not tell others that the user is typing.
    if (field.read().trim()) notices.notifyTyping();
  };
  const handleEnter = () => {
    format.close();
    emitAppEvent('chat-composer-focus');
  };
  // `relatedTarget` is `null` when the focus goes to nothing in the page. `contains(null)` is
  // `false`, so the bar closes then too.
  const handleLeave = ({ currentTarget, relatedTarget }: FocusEvent) => {
    // The focus may move into the format bar. That does not close the bar.
    if (!currentTarget.closest('footer')?.contains(relatedTarget)) format.close();
  };
  // `isForEdit` has to be asked first. If it claims the press, nothing may go out as a new
  // message, or the edited text would be sent a second time.
  const handleSend = () => {
    if (!edit.isForEdit()) void sending.sendComposerMessage();
  };
  // Opened from the send button or from the editor; the latter asks to start with the date. During
  // an edit it stays closed, because its choices send a new message.
  const handleOpenMenu = (point: MenuPoint, { startsWithDate = false } = {}) => {
    if (!editingMsg) setSendMenu({ point, startsWithDate });
  };
  const handleLink = (href: string, hasPreview: boolean) => {
    // An edit cannot change the preview.
    if (!isEditing) sending.setLinkPreview(hasPreview);
    // The link goes into the text in both cases; just the preview setting depends on whether this
    // is an edit.
    format.insertLink(href);
  };

  return (
    <footer ref={footer} data-focus-frame className={styles.composer}>
      {error && <ErrorBanner text={error} onClose={() => setError('')} />}
      {editingMsg && <EditBar message={editingMsg} onCancel={edit.cancel} />}
      {replyTo && !editingMsg && <ReplyBar message={replyTo} quote={replyQuote} onCancel={onCancelReply} />}
      <EditUploadLine chatId={chat.id} />
      <HiddenNews>{editingMsg ? 'Редактирование сообщения' : replyTo && 'Ответ на сообщение'}</HiddenNews>
      <HiddenNews>{files.length > 0 && `Вложения ждут отправки: ${files.length}`}</HiddenNews>
      {files.length > 0 && <PendingAttachmentsTray trayId={trayId} />}
      {format.isOpen && (
        <FormatBar
          hasSelection={format.hasSelection}
          onCommand={(command) => void format.runFormatBarCommand(command)}
          onLink={format.openLinkDialog}
          onTag={format.applyFormatTag}
        />
      )}
      {suggestions.trigger && (
        <SuggestionLists {...suggestions} trigger={suggestions.trigger} tools={tools} onClose={suggestions.close} />
      )}
      <div role="presentation" className={styles.row} hidden={isRecording} onMouseDown={keepFocusOverRow}>
        <AttachButton tools={tools} />
        {hasAlbum(files) && !isEditing && <LayoutButton isSlider={sending.isSlider} onChange={sending.setSlider} />}
        <ComposerEditor
          field={field}
          readSuggestionKeys={suggestions.readKeys}
          onChange={handleChange}
          onSelect={() => {
            // The cursor can move without any change of the text, so the format bar and the
            // suggestions are also brought up to date here, not just in `handleChange`.
            format.followSelection();
            suggestions.followCursor();
          }}
          onEnter={handleEnter}
          onLeave={handleLeave}
          onOpenFormatBar={format.open}
          onPasteFiles={attachFiles}
          onSend={handleSend}
          onAskHowToSend={() =>
            sendButton.current && handleOpenMenu(menuPointAbove(sendButton.current), { startsWithDate: true })
          }
          onTag={format.applyFormatTag}
          onEditLast={() => !isEditing && onEditLast?.() === true}
        />
        {suggestions.commands && (
          <CommandsButton
            isLoading={suggestions.commands.isLoading}
            isOpen={suggestions.trigger?.kind === 'command'}
            onToggle={suggestions.commands.toggle}
          />
        )}
        <PickerButton tools={tools} mode="emoji" />
        {!field.hasText && <PickerButton tools={tools} mode="stickers" />}
        {canSend ? (
          <SendButton button={sendButton} onSend={handleSend} onOpenMenu={handleOpenMenu} />
        ) : (
          <VoiceButton tools={tools} />
        )}
      </div>
      <ComposerModeView {...tools} />
      {dropOverlay}
      {sendMenu && (
        <SendMenu
          {...sendMenu}
          chatName={chat.name}
          onSend={(options) => void sending.sendComposerMessage(options)}
          onClose={() => setSendMenu(null)}
        />
      )}
      {format.linkTarget && <LinkDialog isEditing={isEditing} onInsert={handleLink} onClose={format.closeLinkDialog} />}
      {missingPermission && <PermissionRequestModal permission={missingPermission} onClose={closePermission} />}
    </footer>
  );
}

/** What falls beside the buttons, or on one that is still guarded, leaves the keyboard of a phone open. */
function keepFocusOverRow(event: MouseEvent): void {
  // The two targets are equal when the press hits the row itself. Presses inside the editor or on
  // a button keep their default, without which a click could not place the cursor in the text.
  if (event.target === event.currentTarget) event.preventDefault();
}
