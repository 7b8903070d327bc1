import { create } from 'zustand';
import { liveSession } from '../../calls/call-store';
import { messageOf } from '../../core/api/api-errors';
import { isNativeApp } from '../../platform/app-kind';
import { keepScreenAwake } from '../../platform/browser/keep-awake';
import {
  nativeCanInstallUnknownApps,
  nativeDownloadUpdate,
  nativeInstallUpdate,
  nativeOpenInstallSettings,
  onUpdateDownloadProgress,
} from '../../platform/phone/app-update';
import { type AppUpdateManifest, findUpdate } from './find-update';

/** "permission" means that the user must first allow the app to install packages. */
export type UpdatePhase = 'idle' | 'available' | 'permission' | 'downloading' | 'installing' | 'error';

interface AppUpdateState {
  phase: UpdatePhase;
  /** The release that was found. */
  manifest: AppUpdateManifest | null;
  /** The number of downloaded bytes. */
  downloaded: number;
  /** The size of the package in bytes. 0 until the download reports it. */
  total: number;
  error: string;
  /** Looks for a newer release. */
  check: () => Promise<void>;
  /** Downloads the release and passes it to the phone's installer. */
  startUpdate: () => Promise<void>;
  /** Postpones the update, if the release allows this. */
  dismiss: () => void;
  /** Continues when the user returns to the app, for example from the phone's settings or installer. */
  resume: () => Promise<void>;
}

export const UPDATE_FAILED = 'Не удалось обновить';

/** The update of the installed app. Browsers have none. */
export const useAppUpdateStore = create<AppUpdateState>()((set, get) => {
  /** The running step. It continues after the dialog was closed, so that only one package loads at a time. */
  let step: 'downloading' | 'installing' | null = null;
  const enter = (next: 'downloading' | 'installing') => {
    step = next;
    set({ phase: next });
  };

  const install = async (apkUrl: string) => {
    const listener = await onUpdateDownloadProgress(({ downloaded, total }) => {
      set((state) => ({ downloaded, total: total > 0 ? total : state.total }));
    });
    try {
      const { path } = await nativeDownloadUpdate(apkUrl);
      enter('installing');
      await nativeInstallUpdate(path);
    } finally {
      listener.remove().catch(() => {
        // Without the listener, the progress is not shown.
      });
    }
  };

  return {
    phase: 'idle',
    manifest: null,
    downloaded: 0,
    total: 0,
    error: '',

    check: async () => {
      if (!isNativeApp() || isBusy(get().phase) || isTalking()) return;
      const manifest = await findUpdate().catch(() => null); // A later check tries again.
      if (!manifest || isBusy(get().phase) || isTalking()) return;
      set({ phase: 'available', manifest, downloaded: 0, total: 0, error: '' });
    },

    startUpdate: async () => {
      const { manifest } = get();
      if (!manifest) return;
      set({ error: '' });
      if (!step && !(await mayInstall())) {
        set({ phase: 'permission' });
        if (await openInstallSettings()) return;
      }
      if (step) return set({ phase: step });

      enter('downloading');
      set({ downloaded: 0, total: 0 });
      try {
        await install(manifest.apkUrl);
      } catch (error) {
        set({ phase: 'error', error: messageOf(error, UPDATE_FAILED) });
      } finally {
        step = null;
      }
    },

    dismiss: () => {
      if (get().manifest?.mandatory === false) set({ phase: 'idle' });
    },

    resume: async () => {
      const { phase, startUpdate, check } = get();
      if (phase === 'permission') {
        // Asking again automatically would send the user back to the settings forever.
        if (await mayInstall()) await startUpdate();
        return;
      }
      // A successful installation ends the app, so this one was cancelled.
      if (phase === 'installing' && !step) set({ phase: 'available' });
      await check();
    },
  };
});

const isBusy = (phase: UpdatePhase) => ['permission', 'downloading', 'installing'].includes(phase);

/** The update would cover the buttons that end a call or a recording. The next check comes soon. */
const isTalking = (): boolean => Boolean(liveSession()) || keepScreenAwake.holders.has('recording');

/** If the phone does not answer, its installer asks the user. */
async function mayInstall(): Promise<boolean> {
  try {
    return (await nativeCanInstallUnknownApps()).granted;
  } catch {
    return true;
  }
}

async function openInstallSettings(): Promise<boolean> {
  try {
    await nativeOpenInstallSettings();
    return true;
  } catch {
    return false;
  }
}
