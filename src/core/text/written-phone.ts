import { formatPhoneNumber } from './phone';

/** A number that its owner or sender has typed. With an extension, a second number or few digits, it stays as written. */
export const formatWrittenPhone = (phone = ''): string =>
  /^\+?\d{10,}$/.test(phone.trim()) ? formatPhoneNumber(phone) : phone.trim();
