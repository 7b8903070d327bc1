import { QueryClient } from '@tanstack/react-query';

/** Server reads that screens share: `me` (who is signed in) and `sessions` (the account's devices). */
export const queryClient = new QueryClient({
  // What somebody asks for without a network fails at once, instead of happening when they no longer expect it.
  defaultOptions: { mutations: { networkMode: 'always' } },
});

export const ME_QUERY_KEY = ['me'];
export const SESSIONS_QUERY_KEY = ['sessions'];
