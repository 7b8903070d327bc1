/*
 * Asks what to do with one link: go to its message in the chat, open it in the browser, or cancel.
 * Each answer calls onClose first, and the first two then act.
 */
import { emitAppEvent } from '../../core/events';
import { namesOtherSite } from '../../message/text/link-names';
import { openExternalUrl } from '../../platform/browser/external-links';
import { Btn } from '../../ui/controls/Btn';
import { Modal } from '../../ui/layers/Modal';
import dialogStyles from '../ProfileDialogs.module.css';
import type { ChatMediaItem } from './media-gallery-api';

interface LinkSheetProps {
  chatId: string;
  link: ChatMediaItem;
  onClose: () => void;
}

/** Asks whether to open the message with the link or the link itself. */
export function LinkSheet({ chatId, link: { url, name, messageId }, onClose }: LinkSheetProps) {
  // new URL throws on text that it cannot parse, so such text is shown whole.
  const host = URL.canParse(url) ? new URL(url).hostname : url;
  // A name that merely repeats the address, or that namesOtherSite reports, gives way to the host
  // in the title.
  const isNamed = name && name !== url && !namesOtherSite(name, url);
  const openInChat = () => {
    onClose();
    if (messageId) emitAppEvent('chat-open-message', { chatId, messageId });
  };
  const openOutside = () => {
    onClose();
    void openExternalUrl(url);
  };
  return (
    <Modal isQuestion title={isNamed ? name : host} className={dialogStyles.dialog} onClose={onClose}>
      <Btn onClick={openInChat}>Открыть в чате</Btn>
      <Btn variant="soft" onClick={openOutside}>
        Открыть в браузере
      </Btn>
      <Btn variant="secondary" onClick={onClose}>
        Отмена
      </Btn>
    </Modal>
  );
}
