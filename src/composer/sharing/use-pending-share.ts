import { useEffect, useEffectEvent } from 'react';
import { onAppEvent } from '../../core/events';
import type { ComposerTools } from '../attachments';
import { type PendingComposerShare, readSharedNativeFiles, takePendingShare } from './shared-files';

/** Puts what another app has shared into this chat beside what is written here; a message being edited is left alone. */
export function usePendingShare(
  { chat, attach, editingMsg, setError }: ComposerTools,
  addText: (text: string) => void,
) {
  const consumePendingComposerShare = useEffectEvent(async (news?: Pick<PendingComposerShare, 'text' | 'files'>) => {
    // Without a storage the news is all there is.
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
