/*
 * Holds the permission state for the settings screen and wraps its requests. Everything is read on
 * mount and again on return to the app; in between, a single answer is merged in as soon as it
 * arrives. Ordinary permissions and system accesses are kept apart because the first are read as
 * one batch and the second one by one.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { onReturn } from '../../core/on-return';
import type { PermissionState } from '../../platform/browser/permissions';
import type { PermissionRow } from './permission-rows';
import {
  checkSystemAccess,
  type PermissionStates,
  readPermissionStates,
  readSystemStates,
  type SystemAccessName,
  type SystemStates,
} from './permission-states';
import {
  openSettings,
  requestAllPermissions,
  requestEmergencyReadiness,
  requestPermissionFor,
  requestSystemAccess,
} from './request-permissions';

export type Permissions = ReturnType<typeof usePermissions>;

/** The permissions of the app. They are read again when the user returns from the system's settings. */
export function usePermissions() {
  const [states, setStates] = useState<PermissionStates>({});
  const [system, setSystem] = useState<SystemStates>({});
  // Names the one request that the screen shows as running: a row key, a system access name, 'all'
  // or 'emergency-core'.
  const [busyKey, setBusyKey] = useState<string | null>(null);
  /** The permissions that were already requested during this visit. The next press opens the settings. */
  const asked = useRef(new Set<string>());

  const refreshPermissionStates = useCallback(async () => {
    const read = await readPermissionStates();
    setStates(read);
    // Forgetting a granted permission matters if the user later withdraws it: the next press then
    // asks again instead of opening the settings.
    for (const [key, state] of Object.entries(read)) if (state === 'granted') asked.current.delete(key);
    // Each report carries a single name, so it is merged: { battery: true } followed by {
    // fullScreen: false } keeps both.
    await readSystemStates((known) => setSystem((others) => ({ ...others, ...known })));
  }, []);

  useEffect(() => {
    const read = () => {
      if (!document.hidden) void refreshPermissionStates().catch(reportFailure);
    };
    read();
    return onReturn(read);
  }, [refreshPermissionStates]);

  const answer = (key: string, state: PermissionState) => setStates((others) => ({ ...others, [key]: state }));

  /** Runs a request and then reads all permissions again, even after a failure. */
  const run = async (
    key: string,
    request: () => Promise<void>,
    reread: () => Promise<unknown> = refreshPermissionStates,
  ) => {
    setBusyKey(key);
    try {
      await request();
    } catch (error) {
      reportFailure(error);
    } finally {
      // Clears only its own marker. If the camera was pressed while the microphone request was
      // still running, the marker says 'camera' and must survive the end of the microphone
      // request.
      setBusyKey((current) => (current === key ? null : current));
      await reread().catch(reportFailure);
    }
  };

  return {
    states,
    system,
    busyKey,
    request: (row: PermissionRow) =>
      run(row.key, () => requestPermissionFor(row, states[row.key], asked.current, answer)),
    requestAll: () => run('all', () => requestAllPermissions(states, answer)),
    prepareForEmergency: () => run('emergency-core', () => requestEmergencyReadiness(states, system, answer)),
    requestAccess: (name: SystemAccessName) => {
      // Checks just the requested access again, not the whole list.
      const reread = async () => {
        const isGranted = await checkSystemAccess(name);
        setSystem((others) => ({ ...others, [name]: isGranted }));
      };
      // A granted access is not requested again; the press opens the settings, where the user can
      // withdraw it.
      return system[name] ? openSettings() : run(name, () => requestSystemAccess(name), reread);
    },
  };
}

const reportFailure = (error: unknown) => console.warn('[permissions] not read or asked', error);
