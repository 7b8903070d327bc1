/** The fields that may hold the title and the text of an alert or a notice. The first one that is not empty counts. */

const SHOWN_TITLE_NAMES = ['noticeTitle', 'notice_title', 'modalTitle', 'modal_title', 'displayTitle', 'display_title'];
const PUSH_TITLE_NAMES = ['notificationTitle', 'notification_title', 'pushTitle', 'push_title'];

/** In the data of a push. What "title" means there depends on the kind of push. */
export const PUSHED_TITLE_NAMES = [...SHOWN_TITLE_NAMES, ...PUSH_TITLE_NAMES];
export const NOTICE_TITLE_NAMES = [...SHOWN_TITLE_NAMES, 'title', ...PUSH_TITLE_NAMES, 'heading'];
export const ALERT_TITLE_NAMES = [...SHOWN_TITLE_NAMES, 'title', 'heading'];

export const PUSHED_BODY_NAMES = [
  'noticeBody',
  'notice_body',
  'notificationBody',
  'notification_body',
  'pushBody',
  'push_body',
  'modalBody',
  'modal_body',
  'displayBody',
  'display_body',
];

/** In a record that holds only the alert or notice, these general names mean its text too. */
export const BODY_NAMES = [...PUSHED_BODY_NAMES, 'content', 'body', 'message', 'text', 'description'];
