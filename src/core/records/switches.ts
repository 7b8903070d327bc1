/**
 * The settings that are on or off, by the blocks in which the service keeps them. Each has here what holds until the
 * user has changed it.
 */

export const GENERAL_SWITCHES = { animations: true, powerSaving: false, sendByEnter: true };

export const KEYBOARD_SWITCHES = { escapeToClose: true, upToEdit: true };

export const EXTENDED_SWITCHES = {
  readReceipts: true,
  typingIndicators: true,
  autoMarkRead: true,
  largeEmoji: true,
  linkPreviews: true,
  confirmBeforeDelete: true,
  noiseCancellation: true,
  echoSuppression: true,
  desktopNotifications: true,
  mobileNotifications: true,
  browserNotifications: true,
  notificationSound: true,
  notificationPreview: true,
  reactionNotifications: true,
  notifHistory: true,
  showStatusCounts: false,
  autoRetryFailedMessages: false,
  autoplayMedia: false,
  backgroundMessageService: false,
  showUserId: false,
  showChatId: false,
  showMessageId: false,
  showMediaSizeBadges: false,
};
