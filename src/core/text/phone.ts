/**
 * "+7 900 123-45-67" after the 7 or 8 that Russian numbers begin with, or without either. With a plus, 8 is a mistake for
 * 7 only before a 9: other countries have the rest.
 */
const RUSSIAN = /^(?:\+7|\+8(?=9)|[78]?)(\d{3})(\d{3})(\d{2})(\d{2})$/;

/** Groups a Russian phone number: "+7 900 123-45-67". Others only get a plus sign. */
export function formatPhoneNumber(phone: string): string {
  const trimmed = phone.trim();
  if (!trimmed) return '';
  const [, area, block, pair, lastPair] = RUSSIAN.exec(trimmed.replace(/[^\d+]/g, '')) ?? [];
  if (area) return `+7 ${area} ${block}-${pair}-${lastPair}`;
  return trimmed.startsWith('+') ? trimmed : `+${trimmed}`;
}
