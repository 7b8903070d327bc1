import type { Browser } from '@playwright/test';
import type { ServiceControl } from '../../tests/browser/service-control.ts';

export interface Stage {
  browser: Browser;
  service: ServiceControl;
}

export interface Measurement {
  app: number;
  /** The same on a plain page without any framework, in the same run: absolute times differ between machines. */
  plain?: number;
}

/** One line of the table. */
export interface Figure {
  name: string;
  unit: string;
  /** The most it may be: times the plain page where there is one, else in the figure's own unit. */
  limit: number;
  measure: (stage: Stage) => Promise<Measurement>;
}
