import { useEffect, useEffectEvent } from 'react';
import { onAppEvent } from '../../core/events';
import type { ComposerTools } from '../attachments';
import { type PendingComposerShare, readSharedNativeFiles, takePendingShare } from './shared-files';

/** Adds content from another app to the text of this chat. While the user edits a message, the content waits. */
export function usePendingShare(
  { chat, attach, editingMsg, setError }: ComposerTools,
  addText: (text: string) => void,
) {
  const consumePendingComposerShare = useEffectEvent(async (news?: Pick<PendingComposerShare, 'text' | 'files'>) => {
    // Without a working storage, the event itself contains the content.
    const share = takePendingShare(chat.id) ?? news;
    if (!share) return;
    if (share.text) addText(share.text);
    try {
      attach(await readSharedNativeFiles(share.files));
    } catch {
      setError('Не удалось прочитать переданные файлы');
    }
  });
  const isEditing = Boolean(editingMsg);
  useEffect(() => {
    if (isEditing) return;
    void consumePendingComposerShare();
    return onAppEvent('chat-share-to-composer', (share) => {
      if (share.chatId === chat.id) void consumePendingComposerShare(share);
    });
  }, [chat.id, isEditing]);
}
