import { apiClient } from '../../core/api/api-client';
import { getSocket } from '../../core/connection/socket';
import { asRecord, toText } from '../../core/text/values';

/** A one-time code that was sent to the user. */
export interface PasscodeResetChallenge {
  /** Must be sent back to the service with the code. */
  hash: string;
  /** The address or number that received the code, in the form that may be shown. */
  target: string;
  channel?: string;
}

/** Requests for removing a forgotten passcode. The service checks who the user is. */
export const passcodeResetApi = {
  async requestPasscodeReset(channel?: string): Promise<PasscodeResetChallenge> {
    const body = { socketId: getSocket().id, channel };
    const reply = asRecord((await apiClient.post('/security/passcode/reset/request', body)).data);
    return { hash: toText(reply.hash) ?? '', target: toText(reply.target) ?? '', channel: toText(reply.channel) };
  },

  async verifyPasscodeReset(hash: string, code: string): Promise<void> {
    await apiClient.post('/security/passcode/reset/verify', { socketId: getSocket().id, hash, code });
  },
};
