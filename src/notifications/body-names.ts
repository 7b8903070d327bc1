/** Where the text of an alert or a notice may stand; the first field that is not empty counts. */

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

/** In a record that holds nothing but the alert or notice, plain names say it as well. */
export const BODY_NAMES = [...PUSHED_BODY_NAMES, 'content', 'body', 'message', 'text', 'description'];
