import { useState } from 'react';
import { useRefusals } from '../../ui/layers/use-refusals';
import { useIsShown } from '../../ui/hooks/use-is-shown';

/**
 * Creates a chat and then calls `onChatCreated`. If the user has left the form by then, the chat only appears in the
 * list.
 */
export function useChatCreation(onChatCreated: (chatId: string) => void) {
  const [isBusy, setBusy] = useState(false);
  const { refusal, attempt, forget } = useRefusals();
  const isShown = useIsShown();

  const create = async (submit: () => string | null | Promise<string | null>) => {
    if (isBusy) return;
    setBusy(true);
    await attempt(async () => {
      const chatId = await submit();
      if (chatId && isShown.current) onChatCreated(chatId);
    });
    setBusy(false);
  };

  return { isBusy, refusal, create, forget };
}
