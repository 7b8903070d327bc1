import { rememberedUser, useAuthStore } from './auth-store';

/** The person to whom this page belongs. Once somebody is signed in, this never changes. */
export const getSignedInUserId = (): string | null => useAuthStore.getState().user?.id ?? null;

/** The user of this device, who may have signed in on another page. Their data stay readable when somebody else leaves. */
export const getRememberedUserId = (): string | null => rememberedUser()?.id ?? null;
