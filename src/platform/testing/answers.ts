import type { PermissionKind, PermissionState } from '../browser/permissions';
import type { Phone } from './phone';

/** The answers to the methods of a plugin. Each may come at once or later. */
export type Answers<Plugin, Methods extends keyof Plugin = Exclude<keyof Plugin, 'addListener'>> = {
  [Method in Methods]: Plugin[Method] extends (options: infer Options) => Promise<infer Result>
    ? (options: Options) => Result | Promise<Result>
    : never;
};

/** Sends a plugin's event to the page. */
export type Emit = (plugin: string, event: string, data?: unknown) => Promise<void>;

/** A failure with a code, as plugins report it. */
export class ShellError extends Error {
  readonly code?: string;

  constructor(message: string, code?: string) {
    super(message);
    this.code = code;
  }
}

/** Asks the user of the simulated phone, unless the permission is already decided. */
export function requestPermission(phone: Phone, kind: PermissionKind): PermissionState {
  if (phone.permissions[kind] === 'prompt') phone.permissions[kind] = phone.permissionAnswer;
  return phone.permissions[kind];
}
