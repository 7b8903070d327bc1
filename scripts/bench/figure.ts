import type { Scene } from './scene.ts';

export interface Measurement {
  app: number;
  /**
   * What the app is compared with, in the same run, since absolute times differ between machines: a plain page that does
   * the same without any framework, or the app itself before the load was put on it.
   */
  floor?: number;
}

/** One line of the table. */
export interface Figure {
  name: string;
  unit: string;
  /** The most it may be: so many times the floor, or so much in the figure's own unit. */
  aim: { times: number } | { most: number };
  /** What the floor is; the plain page unless told. */
  floorName?: string;
  measure: (scene: Scene) => Promise<Measurement>;
}

/**
 * What a time is without what other programs on the machine have added: they can make it longer, never shorter. Both
 * sides are measured in turns, so that both have the same neighbours.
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
