/*
 * Puts the calls and events of the resources into the service during startup. It has to finish
 * before the service listens, because Fastify refuses routes after that and the hub attaches event
 * handlers only when a connection is added. Two resources must not claim the same method and path,
 * since Fastify throws on duplicates.
 */
import { registerChatCreation } from './resources/chat-creation.ts';
import { registerChatMarks } from './resources/chat-marks.ts';
import { registerChats } from './resources/chats.ts';
import { registerDeviceReport } from './resources/device-report.ts';
import { registerOnboarding } from './resources/onboarding.ts';
import { registerAccountSecurity } from './resources/account-security.ts';
import { registerMessageSending } from './resources/message-sending.ts';
import { registerMessages } from './resources/messages.ts';
import { registerPresence } from './resources/presence.ts';
import { registerQrSignIn } from './resources/qr-sign-in.ts';
import { registerSessions } from './resources/sessions.ts';
import { registerSettings } from './resources/settings.ts';
import { registerSignIn } from './resources/sign-in.ts';
import { registerUploads } from './resources/uploads.ts';
import type { Service } from './service.ts';

/** Every resource adds its calls and events here, one line each. */
export async function registerResources(service: Service): Promise<void> {
  registerSignIn(service);
  registerQrSignIn(service);
  registerSessions(service);
  registerPresence(service);
  registerDeviceReport(service);
  registerOnboarding(service);
  registerAccountSecurity(service);
  registerSettings(service);
  // The only registration that is awaited. The ones below start after it has settled, and a
  // rejection stops the startup.
  await registerUploads(service);
  registerChats(service);
  registerChatMarks(service);
  registerChatCreation(service);
  registerMessages(service);
  registerMessageSending(service);
}
