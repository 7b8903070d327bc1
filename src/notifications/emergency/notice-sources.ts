/** Alerts and notices of the service that reach the page through its address or from the push worker. */

import { onAppEvent } from '../../core/events';
import { goToPage } from '../../core/page-address';
import { leadToChats } from '../lead-to-chats';
import { takeHandedOver } from '../push-content/handed-over';
import { bareAlertId } from '../push-content/push-data';
import { showSystemNotice } from '../service-notices/shown-notice';
import { parseSystemNotification } from '../service-notices/system-notice';
import { type EmergencyAlert, parseEmergencyAlert, readAlertId } from './emergency-alert';
import { readPendingAlerts } from './emergency-intake';
import { raiseAlert, takeOver } from './raise-alert';

const NOTICE_PARAMETERS = ['systemNotice', 'systemNotification'];
const ALERT_PARAMETERS = ['emergencyAlert', 'emergency'];

/** Shows these alerts and notices. Returns the function that stops this. */
export function watchSystemNoticeSources(): () => void {
  let isOver = false;
  const follow = async () => {
    const show = await takeFromAddress();
    if (!isOver) show?.();
  };
  const handleAddress = () => void follow();
  const stops = [
    onAppEvent('chat-system-notification', (detail) => showRecord(detail)),
    onAppEvent('chat-emergency-alert', raiseAlert),
    onAppEvent('chatEmergencyAlert', raiseAlert),
  ];
  window.addEventListener('popstate', handleAddress);
  handleAddress();
  return () => {
    isOver = true;
    window.removeEventListener('popstate', handleAddress);
    for (const stop of stops) stop();
  };
}

/**
 * Shows the alert or notice that the address names. Anybody can send a link, so its text is never taken from the
 * address: it comes from the push worker or from the service.
 */
async function takeFromAddress(): Promise<(() => void) | undefined> {
  const query = new URLSearchParams(location.search);
  const read = (names: string[]) => names.map((name) => query.get(name)).find((text) => text !== null) ?? null;
  const [notice, alert] = [read(NOTICE_PARAMETERS), read(ALERT_PARAMETERS)];
  if (notice === null && alert === null) return undefined;
  for (const name of [...NOTICE_PARAMETERS, ...ALERT_PARAMETERS]) query.delete(name);
  const rest = query.toString();
  goToPage(`${location.pathname}${rest && `?${rest}`}${location.hash}`, { replace: true });

  if (alert !== null) {
    const known = parseEmergencyAlert(await takeHandedOver('emergencyAlert')) ?? (await findServed(alert));
    if (known) return () => void takeOver(known);
  }
  const left = notice === null ? null : await takeHandedOver('systemNotice');
  return left === null ? undefined : () => showRecord(parseJson(left));
}

async function findServed(text: string): Promise<EmergencyAlert | undefined> {
  const id = readAlertId(parseJson(text));
  if (!id) return undefined;
  const alerts = await readPendingAlerts().catch(() => []);
  return alerts.find((alert) => alert.id && bareAlertId(alert.id) === bareAlertId(id));
}

/** A record that is called a notice may hold an alert. */
function showRecord(record: unknown): void {
  if (raiseAlert(record)) return;
  const notice = parseSystemNotification(record);
  if (!notice) return;
  showSystemNotice(notice);
  leadToChats();
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
