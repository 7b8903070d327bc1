/**
 * A switch that several holders may want on: it goes off when the last of them lets go.
 * Switching happens in the order of the calls, even when one takes longer than the next.
 */
export function createHeldSwitch(apply: (on: boolean) => Promise<void>) {
  const holders = new Set<string>();
  let isOn = false;
  let lastChange = Promise.resolve();

  return (on: boolean, holder: string): Promise<void> => {
    if (on) holders.add(holder);
    else holders.delete(holder);
    lastChange = lastChange.then(async () => {
      const wanted = holders.size > 0;
      if (wanted === isOn) return;
      try {
        await apply(wanted);
        isOn = wanted;
      } catch {
        // Not to be had on this device, or not now; the next call tries again.
      }
    });
    return lastChange;
  };
}
