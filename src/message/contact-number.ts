import { formatPhoneNumber } from '../core/text/phone';

/** The number of a shared contact. With an extension, a second number or few digits, it stays as its sender wrote it. */
export const contactNumber = (phone = ''): string =>
  /^\+?\d{10,}$/.test(phone.trim()) ? formatPhoneNumber(phone) : phone.trim();
