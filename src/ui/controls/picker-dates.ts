/** Reads and formats the dates of the app's calendars. */

export const DATE_PICKER_WEEKDAYS = ['Пн', 'Вт', 'Ср', 'Чт', 'Пт', 'Сб', 'Вс'] as const;

export const DATE_PICKER_MONTHS = [
  'Январь',
  'Февраль',
  'Март',
  'Апрель',
  'Май',
  'Июнь',
  'Июль',
  'Август',
  'Сентябрь',
  'Октябрь',
  'Ноябрь',
  'Декабрь',
] as const;

/** A date as local text, YYYY-MM-DDTHH:MM. */
export function formatPickerDateTime(date: Date = new Date()): string {
  const day = [date.getFullYear(), padDatePart(date.getMonth() + 1), padDatePart(date.getDate())].join('-');
  return `${day}T${padDatePart(date.getHours())}:${padDatePart(date.getMinutes())}`;
}

/** Reads such a text. Null if it is empty or no date. */
export function parsePickerDate(text: string | null | undefined): Date | null {
  const date = text ? new Date(text) : null;
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

export const padDatePart = (part: number): string => String(part).padStart(2, '0');

/** The days of a month in weeks from Monday. Null fills the places before and after them. */
export function monthGrid(year: number, month: number): (number | null)[] {
  const before = (new Date(year, month, 1).getDay() + 6) % 7;
  const days = new Date(year, month + 1, 0).getDate();
  const places = Math.ceil((before + days) / 7) * 7;
  return Array.from({ length: places }, (_, place) => {
    const day = place - before + 1;
    return day >= 1 && day <= days ? day : null;
  });
}
