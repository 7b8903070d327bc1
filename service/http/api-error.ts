/** A refusal whose message is shown to the user. `code` is only set if the client reacts to it. */
export class ApiError extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string,
  ) {
    super(message);
    this.name = 'ApiError';
  }

  toJSON(): Record<string, unknown> {
    return this.code
      ? { message: this.message, code: this.code, data: { code: this.code } }
      : { message: this.message };
  }
}

export const notFound = (message = 'Не найдено') => new ApiError(404, message);
export const forbidden = (message = 'Недостаточно прав') => new ApiError(403, message);
export const badRequest = (message = 'Неверный запрос') => new ApiError(400, message);
