import { create } from 'zustand';
import type { SystemNotice } from './system-notice';

/** The notice that the user has to read now. A new notice replaces it. */
export const useShownNotice = create<{ notice: SystemNotice | null }>()(() => ({ notice: null }));

export const showSystemNotice = (notice: SystemNotice | null): void => useShownNotice.setState({ notice });
