/*
 * Keeps one row of topics per user and lets the user read it or replace it as a whole. The feed
 * ranking gets its topics through interestsOf.
 */
import { badRequest } from '../http/api-error.ts';
import type { Service } from '../service.ts';

const MAX_TOPICS = 5;
/**
 * No spaces are allowed, so a topic is a single word of 2 to 40 characters.
 */
const TOPIC = /^[\p{L}\d_-]{2,40}$/u;

interface InterestsRow {
  topics: string[];
  /** Whether the user's age and city may influence the feed. */
  demographicsEnabled: boolean;
}

const interests = (service: Service) => service.state.table<number, InterestsRow>('feedInterests');

/**
 * The default for a user without a row is not stored.
 */
export const interestsOf = (service: Service, userId: number): InterestsRow =>
  interests(service).get(userId) ?? { topics: [], demographicsEnabled: true };

/** The topics that the user likes to read about. */
export function registerInterests(service: Service): void {
  service.route('GET /feed/interests', ({ user }) => interestsOf(service, user.id));

  service.route('PUT /feed/interests', ({ user, body }) => {
    const topics = Array.isArray(body.topics) ? body.topics.map(String) : [];
    // Upper case is refused because the ranking looks for topics in lower-cased text.
    const isFine = topics.every((topic) => TOPIC.test(topic) && topic === topic.toLowerCase());
    if (topics.length > MAX_TOPICS || !isFine) throw badRequest('До пяти тем, каждая одним словом');
    // Only an explicit false turns this off. A request without a list of topics clears them.
    const row = { topics, demographicsEnabled: body.demographicsEnabled !== false };
    interests(service).set(user.id, row);
    return row;
  });
}
