import { isRecent } from '../../core/is-recent';
import { fetchPushConfig, type PushConfig } from './push-tokens-api';

const SHARED_FOR_MS = 60_000;

let request: { config: Promise<PushConfig | null>; startedAt: number } | null = null;

/** The push settings of the service. They are requested at most once a minute. */
export function getPushConfig(): Promise<PushConfig | null> {
  if (request && isRecent(request.startedAt, SHARED_FOR_MS)) return request.config;
  const current = { config: fetchPushConfig(), startedAt: Date.now() };
  request = current;
  current.config.catch(() => {
    if (request === current) request = null;
  });
  return current.config;
}
