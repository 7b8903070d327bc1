import { badRequest } from '../http/api-error.ts';
import { readText } from '../http/read.ts';
import type { Service } from '../service.ts';

const SOURCES = ['friends', 'social', 'search', 'tavolen', 'advertising', 'other', 'skip'];

/** Stores where users heard of the app. The client asks until there is an answer. */
export function registerOnboarding(service: Service): void {
  service.route('POST /onboarding/open', ({ user }) => ({ source: user.onboardingSource ?? null }));

  service.route('POST /onboarding/source', ({ user, body }) => {
    const source = readText(body.source);
    if (!SOURCES.includes(source)) throw badRequest('Выберите один из вариантов');
    user.onboardingSource = source;
    user.onboardingDetail = readText(body.detail, 120) || undefined;
  });
}
