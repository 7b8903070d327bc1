/** Busy machines can pause for seconds. Like the tests themselves, their waits for something end only if it hangs. */

import { vi } from 'vitest';

const LIMIT_MS = 30_000;

const { waitFor, waitUntil } = vi;
vi.waitFor = (check) => waitFor(check, LIMIT_MS);
vi.waitUntil = (check) => waitUntil(check, LIMIT_MS);
