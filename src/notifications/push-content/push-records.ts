/** Turns a push into the emergency alert or notice that the page can show. */

import { firstTruthyOf, toText } from '../../core/text/values';
import { PUSHED_BODY_NAMES, PUSHED_TITLE_NAMES } from './notice-fields';
import { noticeTarget } from './notification-links';
import { type PushData, pushText } from './push-data';

interface ShownTexts {
  title?: string;
  body?: string;
}

const textOf = (data: PushData, ...names: string[]): string => toText(firstTruthyOf(data, ...names)) ?? '';

/** The data of a pushed alert, with the title and text in the fields that the alert screen reads. */
export function pushedAlertOf(data: PushData, shown: ShownTexts): PushData {
  return {
    ...data,
    title: textOf(data, ...PUSHED_TITLE_NAMES, 'title') || (shown.title ?? ''),
    content: textOf(data, ...PUSHED_BODY_NAMES, 'content', 'body') || (shown.body ?? ''),
    body: textOf(data, ...PUSHED_BODY_NAMES, 'body') || (shown.body ?? ''),
  };
}

/**
 * The data of an alert whose notification was clicked, with the title and text in the fields that the alert screen
 * reads.
 */
export function clickedAlertOf(data: PushData, shown: ShownTexts): PushData {
  return {
    ...data,
    type: 'emergency_alert',
    emergency: 'true',
    title: textOf(data, ...PUSHED_TITLE_NAMES, 'title') || shown.title || 'Emergency alert',
    content: textOf(data, ...PUSHED_BODY_NAMES, 'content', 'body', 'message', 'text') || (shown.body ?? ''),
    body: textOf(data, ...PUSHED_BODY_NAMES, 'body', 'content', 'message', 'text') || (shown.body ?? ''),
    color: textOf(data, 'color') || 'red',
  };
}

/** A notice of the service from a push. */
export interface PushedNotice {
  title: string;
  body: string;
  type: string;
  /** Empty when the notice has no safe target. */
  actionUrl: string;
  accountLabel: string;
  at: string;
}

export const pushedNoticeOf = (data: PushData, shown: ShownTexts): PushedNotice => ({
  title: textOf(data, ...PUSHED_TITLE_NAMES) || shown.title || textOf(data, 'title') || 'Системное уведомление',
  body:
    textOf(data, ...PUSHED_BODY_NAMES, 'content') ||
    shown.body ||
    textOf(data, 'body', 'message', 'text') ||
    'Откройте приложение, чтобы посмотреть детали.',
  type: pushText(data, 'type'),
  actionUrl: noticeTarget(pushText(data, 'actionUrl')) ?? '',
  accountLabel: pushText(data, 'accountLabel'),
  at: pushText(data, 'at') || new Date().toISOString(),
});
