import { useCallStore } from './call-store';

/** Makes the call a bar, because its large screen would hide a question to the user. */
export const minimizeCall = (): void => useCallStore.setState({ isMinimized: true });
