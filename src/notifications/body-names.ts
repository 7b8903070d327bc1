/** The fields that may hold the text of an alert or a notice. The first one that is not empty counts. */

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
