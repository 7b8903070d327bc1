/*
 * Loads the account's sessions, shows this device apart from the others, and lets the user end one
 * or all of the others. Each action first asks for confirmation and then runs a mutation built by
 * useTermination, which reloads the same query afterwards, so the rows are never edited locally.
 * Sessions arrive with the ids of their merged duplicates, and these ids decide both what is sent
 * to the server and what the notes say. The small helpers at the end return an empty string for a
 * missing part, which joinDots leaves out.
 */
import { useMutation, useQuery } from '@tanstack/react-query';
import { messageOf } from '../../core/api/api-errors';
import { ownKey, queryClient } from '../../core/api/query-client';
import { publishDeviceKey } from '../../core/secret/device-keys';
import { momentFormat } from '../../core/stores/date-formats';
import { pluralRu } from '../../core/text/plural';
import { Card, CardColumns } from '../../ui/controls/Card';
import { Btn } from '../../ui/controls/Btn';
import { confirmAbout, confirmAction } from '../../ui/layers/confirm-action';
import { Notice, QueryNotice } from '../../ui/controls/Notice';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { LinkRow, Row } from '../../ui/controls/Rows';
import type { IconName } from '../../ui/look/TCIcon';
import { sessionAddressText, type SessionInfo, sessionLastActiveMs, sessionLocationText } from './session-texts';
import { fetchSessions, terminateOtherSessions, terminateSessions } from './sessions-api';
import devices from './Devices.module.css';

/** Where the account is signed in. Every other device can be signed out from here. */
export function DevicesSection() {
  const sessions = useQuery({
    queryKey: ownKey('sessions'),
    queryFn: fetchSessions,
  });
  const { data } = sessions;
  // The merged duplicates are ended along with the visible session, since they have no row of
  // their own. A session 2 with duplicateIds [1] sends [2, 1].
  const endOne = useTermination(({ id, duplicateIds }: SessionInfo) => terminateSessions([id, ...duplicateIds]));
  const endOthers = useTermination(terminateOtherSessions);

  // Covers both an empty list and data that has not arrived. A failed reload keeps the earlier
  // data, so the list stays on screen then. Hooks must stay above this early return.
  if (!data?.length) {
    return (
      <Card>
        {data ? (
          <Notice state="empty" title="Нет активных сеансов" />
        ) : (
          <QueryNotice query={sessions} failure="Не удалось загрузить сеансы" />
        )}
      </Card>
    );
  }

  // If no session is marked as current, `own` is undefined, the filter keeps every session, and
  // the card of this device is left out.
  const own = data.find(({ current }) => current);
  const others = data.filter((session) => session !== own);
  // A similar device at the same address is merged into this device's row. The user must still be able to sign it out.
  const hasOthers = others.length > 0 || (own?.duplicateIds.length ?? 0) > 0;

  // mutate returns no promise, so a failed request does not reject here. It is reported by the
  // onError of useTermination.
  const handleEnd = async (session: SessionInfo) => {
    const question = 'Завершить сеанс на этом устройстве? Потребуется повторный вход.';
    if (await confirmAbout(nameOf(session), question)) endOne.mutate(session);
  };
  const handleEndOthers = async () => {
    const question = 'Завершить все другие сеансы? На этих устройствах потребуется повторный вход.';
    if (await confirmAction(question)) endOthers.mutate();
  };

  // All rows share the one endOne mutation, so ending one session disables the button of every row
  // until it has settled.
  return (
    <CardColumns>
      {own && (
        <Card>
          <Row
            icon={deviceIconName(own.platform)}
            tone="green"
            title={own.deviceName || own.platform || 'Это устройство'}
            note={
              <span className={devices.active}>
                {joinDots('Активен сейчас', sessionAddressText(own), similarTo(own))}
              </span>
            }
          />
        </Card>
      )}
      {hasOthers && (
        <div>
          {others.length > 0 && (
            <Card>
              {others.map((session) => (
                <Row
                  key={session.id}
                  icon={deviceIconName(session.platform)}
                  tone="neutral"
                  title={nameOf(session)}
                  note={<SessionNote session={session} />}
                >
                  <Btn
                    size="sm"
                    variant="secondary"
                    disabled={endOne.isPending}
                    onClick={() => void handleEnd(session)}
                  >
                    Завершить
                  </Btn>
                </Row>
              ))}
            </Card>
          )}
          <Card>
            <LinkRow
              danger
              icon="power"
              title="Завершить другие сеансы"
              note="Выйти на всех устройствах кроме текущего"
              disabled={endOthers.isPending}
              onClick={() => void handleEndOthers()}
            />
          </Card>
        </div>
      )}
    </CardColumns>
  );
}

/**
 * `||` also skips empty strings, not only missing values.
 */
const nameOf = ({ deviceName, platform }: SessionInfo): string => deviceName || platform || 'Устройство';

/** The icons of devices, by part of the platform's name. The first match counts. */
const DEVICE_ICONS: Record<string, IconName> = {
  ios: 'phone',
  android: 'phone',
  mac: 'doc',
  windows: 'doc',
  linux: 'doc',
  web: 'globe',
};

/**
 * Matches parts of the lower-cased name, so 'macOS' finds 'mac' and gets 'doc'. An empty or
 * unknown platform matches nothing and gets 'doc' as well.
 */
function deviceIconName(platform: string): IconName {
  const name = platform.toLowerCase();
  return Object.entries(DEVICE_ICONS).find(([part]) => name.includes(part))?.[1] ?? 'doc';
}

/**
 * Ends sessions and then reloads the list, because even a failed request may have ended some of them. Others may have been
 * writing secret messages for a device that is gone, so from now on they write for this one.
 */
function useTermination<Subject = void>(terminate: (subject: Subject) => Promise<void>) {
  // With the default Subject of void, endOthers.mutate() can be called without an argument.
  return useMutation({
    mutationFn: terminate,
    // Runs after success and failure alike. Returning the promise keeps the mutation pending until
    // the list has been fetched again, so the buttons do not become active over outdated rows.
    // Publishing the key is not waited for.
    onSettled: () => {
      void publishDeviceKey();
      return queryClient.invalidateQueries({ queryKey: ownKey('sessions') });
    },
    onError: (error) =>
      showInAppToast({
        id: 'session-end-failure',
        title: 'Не удалось завершить сеанс',
        body: messageOf(error, 'Проверьте подключение и попробуйте ещё раз'),
        tone: 'error',
      }),
  });
}

const lastActiveFormat = momentFormat({
  day: 'numeric',
  month: 'short',
  hour: '2-digit',
  minute: '2-digit',
});

/**
 * The address gets its own line only if the first line starts with the last activity. Otherwise
 * the first line already begins with the IP, which would appear twice.
 */
function SessionNote({ session }: { session: SessionInfo }) {
  const { ip } = session;
  // This is 0 when the time is missing or cannot be parsed, and both checks below treat 0 as
  // unknown.
  const lastActive = sessionLastActiveMs(session);
  const seen = lastActive ? `Последняя активность: ${lastActiveFormat.format(lastActive)}` : ip;
  return (
    <>
      {joinDots(seen, sessionLocationText(session), duplicatesOf(session))}
      {ip && lastActive > 0 && (
        <>
          <br />
          IP: {sessionAddressText(session)}
        </>
      )}
    </>
  );
}

const duplicatesOf = ({ duplicateIds }: SessionInfo): string =>
  duplicateIds.length > 0 ? `объединено дублей: ${duplicateIds.length}` : '';

/** Beside the own device, a "duplicate" would sound harmless. But somebody else may use it. */
const similarTo = ({ duplicateIds: { length } }: SessionInfo): string =>
  length > 0 ? `ещё ${length} ${pluralRu(length, 'похожий сеанс', 'похожих сеанса', 'похожих сеансов')}` : '';

const joinDots = (...texts: string[]): string => texts.filter(Boolean).join(' · ');
