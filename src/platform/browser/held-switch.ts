/**
 * A switch with several holders. It goes off when the last one releases it. The changes run in the order of the calls,
 * even if one takes longer than the next.
 */
export function createHeldSwitch(apply: (on: boolean) => Promise<void>) {
  const holders = new Set<string>();
  let isOn = false;
  let lastChange = Promise.resolve();

  const hold = (on: boolean, holder: string): Promise<void> => {
    if (on) holders.add(holder);
    else holders.delete(holder);
    lastChange = lastChange.then(async () => {
      const wanted = holders.size > 0;
      if (wanted === isOn) return;
      try {
        await apply(wanted);
        isOn = wanted;
      } catch {
        // The device cannot switch, or not now. The next call tries again.
      }
    });
    return lastChange;
  };
  return Object.assign(hold, { holders: holders as ReadonlySet<string> });
}
