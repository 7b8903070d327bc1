/** Tracks who is typing or recording in which chat. A person who sends no more events is soon forgotten. */

export type TypingAction = 'typing' | 'recording_voice' | 'recording_round';

/** Called when the shown action of a chat changes. Null means that nobody is typing or recording any more. */
type ShowTyping = (chatId: string, action: TypingAction | null) => void;

export interface TypingTracker {
  start(chatId: string, userId: string, action: unknown): void;
  stop(chatId: string, userId: string): void;
  clear(): void;
}

const FORGET_AFTER_MS = 6500;

interface Typist {
  action: TypingAction;
  timer: ReturnType<typeof setTimeout>;
}

export function createTypingTracker(show: ShowTyping): TypingTracker {
  const typistsByChat = new Map<string, Map<string, Typist>>();
  const shown = new Map<string, TypingAction>();

  const update = (chatId: string) => {
    const typists = typistsByChat.get(chatId);
    const action = typists ? actionToShow([...typists.values()]) : null;
    if (action === (shown.get(chatId) ?? null)) return;
    if (action) shown.set(chatId, action);
    else shown.delete(chatId);
    show(chatId, action);
  };

  const stop = (chatId: string, userId: string) => {
    const typists = typistsByChat.get(chatId);
    clearTimeout(typists?.get(userId)?.timer);
    typists?.delete(userId);
    if (typists?.size === 0) typistsByChat.delete(chatId);
    update(chatId);
  };

  return {
    start(chatId, userId, action) {
      const typists = typistsByChat.get(chatId) ?? new Map<string, Typist>();
      typistsByChat.set(chatId, typists);
      clearTimeout(typists.get(userId)?.timer);
      const timer = setTimeout(() => stop(chatId, userId), FORGET_AFTER_MS);
      typists.set(userId, { action: readAction(action), timer });
      update(chatId);
    },
    stop,
    clear() {
      for (const [chatId, typists] of typistsByChat) {
        for (const userId of typists.keys()) stop(chatId, userId);
      }
    },
  };
}

const readAction = (action: unknown): TypingAction =>
  action === 'recording_voice' || action === 'recording_round' ? action : 'typing';

/** A recording is shown before typing, because it says more. */
function actionToShow(typists: Typist[]): TypingAction | null {
  const recording = typists.find(({ action }) => action !== 'typing');
  return (recording ?? typists[0])?.action ?? null;
}
