/** Groups a phone number: "+7 900 123-45-67". Numbers of another length only get a plus sign. */
export function formatPhoneNumber(phone: string): string {
  const trimmed = phone.trim();
  if (!trimmed) return '';
  const digits = trimmed.replace(/\D/g, '');
  const [, area, block, pair, lastPair] = /^[78]?(\d{3})(\d{3})(\d{2})(\d{2})$/.exec(digits) ?? [];
  if (area) return `+7 ${area} ${block}-${pair}-${lastPair}`;
  return trimmed.startsWith('+') ? trimmed : `+${trimmed}`;
}
