import type { Scene } from './scene.ts';

export interface Measurement {
  app: number;
  /**
   * The value for comparison from the same run, because absolute times differ between machines. It comes from a plain
   * page that does the same without a framework, or from the app itself before the test.
   */
  floor?: number;
}

/** One line of the table. */
export interface Figure {
  name: string;
  unit: string;
  /** The highest allowed value: a multiple of `floor`, or an absolute value in the unit of the figure. */
  aim: { times: number } | { most: number };
  /** The name of the comparison, if it is not the plain page. */
  floorName?: string;
  measure: (scene: Scene) => Promise<Measurement>;
}

/**
 * The time without the influence of other programs. They can only make it longer, so a low value is taken. The app and
 * the plain page are measured in turns, so that other programs affect both in the same way.
 */
export function typical(times: number[]): number {
  return times.toSorted((a, b) => a - b)[Math.floor(times.length / 10)] ?? Number.NaN;
}

/** Measures the app and the plain page in turns. */
export async function inTurns(
  rounds: number,
  app: () => Promise<number[]>,
  plain: () => Promise<number[]>,
): Promise<Required<Measurement>> {
  const times = { app: [] as number[], plain: [] as number[] };
  for (let round = 0; round < rounds; round += 1) {
    times.app.push(...(await app()));
    times.plain.push(...(await plain()));
  }
  return { app: typical(times.app), floor: typical(times.plain) };
}
