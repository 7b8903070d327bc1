/**
 * Window events for parts of the app that do not import each other. An event says what has happened, or what is wished,
 * but never both: whoever hears of a wish cannot know whether it will be granted.
 */

export interface AppEvents {
  // Lifecycle
  'chat-app-pause': undefined;
  'chat-app-resume': undefined;
  'chat-app-online': undefined;
  'chat-app-offline': undefined;
  'chat-background-sync': { reason: string; activeChatId: string | null };
  'chat-session-ended': { reason: string };
  /** The page ends, because its user leaves. The present connection still works. */
  'chat-page-over': undefined;
  'chat-accounts-changed': undefined;
  'chat-dev-unlocked': undefined;
  'chat-keyboard': { height: number };
  /**
   * A part of the app did not load. The page reloads if a new release has replaced the part; else callers try again.
   */
  'chat-part-lost': undefined;

  // Requests to open something
  'chat-back': undefined;
  'chat-open-home': undefined;
  'chat-open-id': { chatId: string };
  'chat-open-message': { chatId: string; messageId: string };
  'chat-show-message': { chatId: string; messageId: string; requestId?: number };
  /** For the open chat, whose reader may be far above its newest message, or among the comments on a post. */
  'chat-show-newest': { chatId: string };
  'chat-open-comments': { chatId: string; messageId: string };
  'chat-open-handle': { handle: string; kind?: string; userId?: string; name?: string; avatar?: string };
  'chat-open-user': { userId: string };
  'chat-open-profile': { userId: string };
  'chat-open-section': { section?: string };
  'chat-close-settings-detail': undefined;
  'chat-open-channel-link': { url: string };
  'open-notes': { noteId?: string; reminderId?: string; note_id?: string; reminder_id?: string } | undefined;

  /** The service has refused a changed setting. The old value is back. */
  'chat-setting-refused': { error: unknown };

  // Chats
  /** A placeholder was replaced by its real chat. */
  'chat-replaced': { placeholderId: string; chatId: string };
  /** A message of the user is on its way to the service. */
  'chat-message-leaving': { chatId: string };
  /** A push reported a new message. Ids are empty if the push did not contain them. */
  'chat-message-hint': { chatId: string; messageId: string; parentMessageId: string; recipientId: string };
  /** The user has focused the composer. Menus above the messages close. */
  'chat-composer-focus': undefined;
  /** The user has chosen a chat for content shared from another app. The chat's composer takes the content. */
  'chat-share-to-composer': {
    chatId: string;
    text: string;
    files: { path: string; name: string; size: number; mime: string }[];
  };
  'chat-membership-check': { chatId: string };
  /** Somebody switched topics on or off. If the event lacks the new state, it must be read again. */
  'chat-topics-updated': { chatId: string; allHidden?: boolean; topics?: unknown[] };
  'chat-comments-setting-updated': { chatId: string; enabled: boolean };
  'chat-search-hashtag': { tag: string };
  /** The user has voted. The event holds the changed poll, which may also be outside of chats. */
  'chat-poll-voted': { poll: unknown };
  /** The user wants to forward messages, and chooses the target chat next. */
  'chat-forward-message': { chatId: string; messageIds: readonly string[] };

  // People
  /** The user has sent or accepted a friend request, or removed a friend. */
  'chat-friend-status-change': { peerId: string; status: 'none' | 'pending' | 'accepted'; initiatedByMe: boolean };

  // Stickers
  /** The folder names of the installed packs. */
  'tavochat:sticker-packs-change': readonly string[];
  'chat:recent-stickers-changed': undefined;

  // From the phone shell
  chatDeepLink: { url: string };
  chatShareReceived: unknown;
  'chat-native-pip': { active: boolean };

  // Notifications
  /** A call has rung for nobody, or has come during another call. */
  'chat-call-missed': { callId: string; chatId: string; name: string };
  /** It is time for the reminder of a note, but the device may not show it. */
  'chat-reminder-missed': { noteId: string; label: string; at: number };
  /** The user has pressed the notification of a message, and wishes to see it: the newest one, if it has no id. */
  'chat-notif-click': { chatId: string; messageId?: string; parentMessageId?: string; recipientId?: string };
  /** The push worker has shown the notification of a message. */
  'chat-push-shown': { chatId: string; messageId: string; parentMessageId: string; recipientId: string };
  /** The user opened a notification from the service itself. */
  'chat-system-notification': Record<string, unknown>;
  'chat-emergency-alert': Record<string, unknown>;
  /** From the phone shell, with the same content. */
  chatEmergencyAlert: Record<string, unknown>;
  chatEmergencyCancelled: { id: string };
  /** The user has closed an alert or stopped its siren on the phone's own screen. */
  chatEmergencyClosed: { id?: string; recipientId?: string };
  chatEmergencySilenced: { id?: string } | undefined;
  /** An alert has covered the whole app. */
  'chat-alert-shown': undefined;
  /** An alert has left the screen: the user has closed it, perhaps unread, or its time is over. */
  'chat-alert-closed': { alertId: string; userId?: string; text: string; at: number };
  /** The user has changed the switch for pushes while the app is closed. */
  'chat-background-mode-change': undefined;
  'chat-notification-permission-needed': undefined;
}

export type AppEventName = keyof AppEvents;

/** Sends an event. Returns false if a listener cancelled it; only "chat-back" can be cancelled. */
export function emitAppEvent<N extends AppEventName>(
  name: N,
  ...[detail]: undefined extends AppEvents[N] ? [detail?: AppEvents[N]] : [detail: AppEvents[N]]
): boolean {
  return window.dispatchEvent(new CustomEvent(name, { detail, cancelable: name === 'chat-back' }));
}

/** Listens to an event and returns the function that stops listening. */
export function onAppEvent<N extends AppEventName>(
  name: N,
  listener: (detail: AppEvents[N], event: Event) => void,
): () => void {
  const handle = (event: Event) => listener((event as CustomEvent<AppEvents[N]>).detail, event);
  window.addEventListener(name, handle);
  return () => window.removeEventListener(name, handle);
}
