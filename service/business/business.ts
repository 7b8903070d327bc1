/*
 * Lets users read and save their business settings, and hands incoming messages to the automatic
 * answers. A PUT turns the untyped body into a complete row and replaces the old one, so a field
 * left out is reset, not kept.
 */
import { readAttachments } from '../messages/read-attachments.ts';
import { isRecord, readText, readWritten } from '../http/read.ts';
import type { Service } from '../service.ts';
import { answerForBusiness } from './auto-replies.ts';
import { type AutoReply, businesses, type BusinessRow } from './business-rows.ts';
import { readWorkHours } from './work-hours.ts';

const MAX_REPLIES = 100;
const MAX_TEXT = 4000;

export function registerBusiness(service: Service): void {
  service.messageHandlers.push((message) => answerForBusiness(service, message));

  service.route('GET /business/settings', ({ user }) => ({
    business: businesses(service).get(user.id) ?? { quickReplies: [] },
  }));

  service.route('PUT /business/settings', ({ user, body }) => {
    // Entries that are not objects are dropped before the cut, so they do not use up any of the
    // 100 places.
    const replies = Array.isArray(body.quickReplies) ? body.quickReplies.filter(isRecord).slice(0, MAX_REPLIES) : [];
    const business: BusinessRow = {
      profile: readProfile(body.profile),
      greeting: readAutoReply(body.greeting),
      away: readAutoReply(body.away),
      quickReplies: replies.map(readQuickReply),
    };
    businesses(service).set(user.id, business);
    return { business };
  });
}

function readProfile(value: unknown): BusinessRow['profile'] {
  const profile = isRecord(value) ? value : {};
  const text = (name: string) => readWritten(profile[name], 'Профиль', MAX_TEXT).trim();
  return {
    description: text('description'),
    category: text('category'),
    address: text('address'),
    phone: text('phone'),
    email: text('email'),
    website: text('website'),
    workHours: readWorkHours(profile.workHours),
  };
}

function readAutoReply(value: unknown): AutoReply {
  const { enabled, text } = isRecord(value) ? value : {};
  // Only a literal true switches the answer on; 'true' or 1 leaves it off.
  return { enabled: enabled === true, text: readWritten(text, 'Автоответ', MAX_TEXT).trim() };
}

/**
 * Ids are positions in the saved list: after the first reply is removed, the former second one has
 * id 1. One leading slash is cut from the shortcut, so '/hi' is stored as 'hi'.
 */
const readQuickReply = ({ shortcut, text, attachments }: Record<string, unknown>, index: number) => ({
  id: index + 1,
  shortcut: readText(shortcut, 50).replace(/^\//, ''),
  text: readWritten(text, 'Быстрый ответ', MAX_TEXT).trim(),
  attachments: readAttachments(attachments),
});
