/**
 * Whether a service that answers with this HTTP status is in trouble or overloaded, and may accept the same request
 * later. For the errors of requests, use `isRefused`.
 */
export const isPassingStatus = (status: number): boolean => status === 408 || status === 429 || status >= 500;
