import type { Service } from './service.ts';
import { registerSignIn } from './resources/sign-in.ts';

/** Every resource adds its calls and events here, one line each. */
export async function registerResources(service: Service): Promise<void> {
  registerSignIn(service);
}
