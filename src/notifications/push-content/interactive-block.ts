/** The part of a push that adds a picture, buttons and an answer field to its notification. */

import { firstOf, isRecord, recordsOf } from '../../core/text/values';
import { chatApiPath } from './chat-api-path';
import { isFlagSet, type PushData } from './push-data';

export interface InteractiveNotification {
  type: 'interactive_notification';
  schemaVersion?: string;
  notificationId: string;
  title?: string;
  body?: string;
  image?: { url: string; alt?: string };
  /** The action of a click on the notification itself. */
  click?: InteractiveNotificationButton;
  buttons: InteractiveNotificationButton[];
  input?: InteractiveNotificationInput;
  /** Sent back to the service with every action. */
  extra: Record<string, string>;
}

export interface InteractiveNotificationButton {
  id?: string;
  title?: string;
  /** "open_screen", "api_request" or "send_reply". */
  action?: string;
  screen?: string;
  route?: string;
  deeplink?: string;
  method?: RequestMethod;
  /** A path of the chat API. */
  endpoint?: string;
  /** The text to show when the request has succeeded. */
  confirmation?: string;
  destructive: boolean;
}

interface InteractiveNotificationInput {
  enabled: true;
  id?: string;
  buttonTitle: string;
  placeholder?: string;
  submitAction?: string;
  endpoint?: string;
  method: RequestMethod;
  /** The name under which the answer is sent. */
  fieldName: string;
}

const METHODS = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'] as const;
export type RequestMethod = (typeof METHODS)[number];

const PLACES = [
  'interactive_notification',
  'interactiveNotification',
  'data_json',
  'dataJson',
  'payload',
  'json',
  'data',
];

/** Finds the interactive block of a push. It may stand in several places, as a record or as JSON text. */
export function parseInteractiveNotificationFromData(source: unknown): InteractiveNotification | null {
  const data = parsed(source);
  if (!isRecord(data)) return null;
  for (const candidate of [data, ...PLACES.map((place) => data[place])]) {
    const block = parsed(candidate);
    if (isRecord(block) && block.type === 'interactive_notification') return readBlock(block);
  }
  return null;
}

/** The action of the pressed button. Without a known button it is the action of the notification itself. */
export const pressedAction = (
  { buttons, click }: InteractiveNotification,
  actionId: string,
): InteractiveNotificationButton | undefined => (actionId && buttons.find(({ id }) => id === actionId)) || click;

function readBlock(block: PushData): InteractiveNotification {
  return {
    type: 'interactive_notification',
    schemaVersion: textIn(block, 'schema_version', 'schemaVersion'),
    notificationId: textIn(block, 'notification_id', 'notificationId') || inventId(),
    title: textIn(block, 'title'),
    body: textIn(block, 'body'),
    image: readImage(parsed(block.image)),
    click: readButton(parsed(block.click)),
    buttons: recordsOf(parsed(block.buttons)).map(readButtonRecord),
    input: readInput(parsed(block.input)),
    extra: readExtra(parsed(block.extra)),
  };
}

const inventId = () => `interactive-${Date.now()}-${Math.random().toString(36).slice(2)}`;

const readButton = (value: unknown) => (isRecord(value) ? readButtonRecord(value) : undefined);

function readButtonRecord(button: PushData): InteractiveNotificationButton {
  const [route, endpoint] = [textIn(button, 'route'), chatApiPath(textIn(button, 'endpoint'))];
  return {
    id: textIn(button, 'id'),
    title: textIn(button, 'title'),
    action: textIn(button, 'action') || impliedAction(route, endpoint),
    screen: textIn(button, 'screen'),
    route,
    deeplink: textIn(button, 'deeplink'),
    method: button.method === undefined ? undefined : readMethod(button.method),
    endpoint,
    confirmation: textIn(button, 'confirmation'),
    destructive: isSwitchedOn(button.destructive),
  };
}

function impliedAction(route: string | undefined, endpoint: string | undefined): string | undefined {
  if (route) return 'open_screen';
  return endpoint ? 'api_request' : undefined;
}

function readInput(input: unknown): InteractiveNotificationInput | undefined {
  if (!isRecord(input)) return undefined;
  const isDisabled = input.enabled !== undefined && input.enabled !== null && !isSwitchedOn(input.enabled);
  if (isDisabled) return undefined;
  return {
    enabled: true,
    id: textIn(input, 'id'),
    buttonTitle: textIn(input, 'button_title', 'buttonTitle') || 'Отправить',
    placeholder: textIn(input, 'placeholder'),
    submitAction: textIn(input, 'submit_action', 'submitAction'),
    endpoint: chatApiPath(textIn(input, 'endpoint')),
    method: readMethod(input.method),
    fieldName: textIn(input, 'field_name', 'fieldName') || 'text',
  };
}

function readImage(image: unknown): InteractiveNotification['image'] {
  const record = isRecord(image) ? image : { url: image };
  const address = (textIn(record, 'url') ?? '').trim();
  // Some senders write the address as a Markdown link.
  const url = /^\[[^\]]*\]\((https?:\/\/[^)]+)\)$/i.exec(address)?.[1] ?? address;
  return url ? { url, alt: textIn(record, 'alt') } : undefined;
}

function readExtra(extra: unknown): Record<string, string> {
  if (!isRecord(extra)) return {};
  const texts = Object.keys(extra).map((name) => [name, textIn(extra, name) ?? ''] as const);
  return Object.fromEntries(texts.filter(([, text]) => text));
}

function readMethod(value: unknown): RequestMethod {
  const method = String(value).toUpperCase();
  return METHODS.find((known) => known === method) ?? 'POST';
}

const isSwitchedOn = (value: unknown): boolean =>
  isFlagSet(value) ||
  (typeof value === 'number' && value !== 0) ||
  (typeof value === 'string' && ['true', 'yes', 'on'].includes(value.toLowerCase()));

/** Reads texts, numbers and flags as text; undefined for all other values. */
function textIn(record: PushData, ...names: string[]): string | undefined {
  const value = firstOf(record, ...names);
  return ['string', 'number', 'boolean'].includes(typeof value) ? String(value) : undefined;
}

function parsed(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}
