import type { MouseEvent, ReactNode } from 'react';
import { menuPointAt } from '../../ui/menu/context-menu-position';
import { channelPostPath, handlePath, messagePath } from './link-builder';
import { type HandleTarget, type MessageTarget, parseHandleLink, parseMessageLink, toShareableUrl } from './links';
import { shortLinkLabel } from './link-names';
import { openChatLink } from './open-link';
import styles from './MessageText.module.css';

/** The link whose menu is open, and the position of the menu. */
export interface LinkMenuTarget {
  /** The address as the app opens it. */
  href: string;
  /** The address that works for other people. */
  copyHref: string;
  x: number;
  y: number;
  internal?: HandleTarget;
  message?: MessageTarget;
}

export interface LinkHandlers {
  onEmail: (address: string, event: MouseEvent) => void;
  onLinkMenu: (target: LinkMenuTarget) => void;
}

/** Renders a link: to a person or chat, a message, a post, a mail address, or a page outside the app. */
export function renderMessageLink(
  address: string,
  label: ReactNode[],
  key: number,
  { onEmail, onLinkMenu }: LinkHandlers,
): ReactNode {
  if (/^mailto:/i.test(address)) return renderMailLink(address, label, key, onEmail);

  const { route, internal, message, isOutside } = routeOf(address);
  return (
    <a
      key={key}
      href={toShareableUrl(route)}
      className={internal ? styles.mention : styles.link}
      {...(isOutside && { target: '_blank', rel: 'noreferrer noopener' })}
      onClick={(event) => void openChatLink(route, event, internal, message)}
      onContextMenu={(event) => openLinkMenu(route, event, onLinkMenu, internal, message)}
    >
      {label.length > 0 ? label : shortLinkLabel(address)}
    </a>
  );
}

function openLinkMenu(
  address: string,
  event: MouseEvent,
  onLinkMenu: LinkHandlers['onLinkMenu'],
  internal?: HandleTarget,
  message?: MessageTarget,
): void {
  event.preventDefault();
  event.stopPropagation();
  const copyHref = toShareableUrl(address);
  onLinkMenu({ href: address, copyHref, ...menuPointAt(event), internal, message });
}

interface LinkRoute {
  route: string;
  internal?: HandleTarget;
  message?: MessageTarget;
  isOutside?: boolean;
}

function routeOf(address: string): LinkRoute {
  const internal = parseHandleLink(address);
  if (internal) return { route: handlePath(internal), internal };
  const message = parseMessageLink(toShareableUrl(address));
  if (message) return { route: messagePath(message), message };
  const post = channelPostPath(address);
  return post ? { route: post } : { route: address, isOutside: true };
}

function renderMailLink(address: string, label: ReactNode[], key: number, onEmail: LinkHandlers['onEmail']): ReactNode {
  const email = readMailAddress(address);
  const handleClick = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    onEmail(email, event);
  };
  return (
    <a key={key} href={address} className={styles.link} onClick={handleClick}>
      {label.length > 0 ? label : email}
    </a>
  );
}

/** The mail address without the subject and text that the link may contain. */
function readMailAddress(address: string): string {
  const [email = ''] = address.slice('mailto:'.length).split('?');
  try {
    return decodeURIComponent(email);
  } catch {
    return email; // The address was not encoded.
  }
}
