import { useEffect } from 'react';
import { callController } from './call-controller';
import { CallOverlay } from './CallOverlay';
import { watchCallTones } from './call-tones';

/** Calls for the signed-in person: to be reached, to hear it ring, to see and use the call. */
export function CallProvider({ userId }: { userId: string }) {
  useEffect(() => callController.bind(), [userId]);
  useEffect(watchCallTones, [userId]);
  return <CallOverlay />;
}
