import { useCallStore } from './call-store';

/** Makes the call a bar, because its large screen would hide a question. Returns the function that undoes this. */
export function minimizeCall(): () => void {
  const { isMinimized } = useCallStore.getState();
  useCallStore.setState({ isMinimized: true });
  return () => useCallStore.setState({ isMinimized });
}
