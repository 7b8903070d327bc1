import { useEffect } from 'react';
import { callController } from './call-controller';
import { CallOverlay } from './CallOverlay';
import { watchCallTones } from './call-tones';

/** Receives the signed-in user's calls, rings, and shows the call. */
export function CallProvider({ userId }: { userId: string }) {
  useEffect(() => callController.bind(), [userId]);
  useEffect(watchCallTones, [userId]);
  return <CallOverlay />;
}
