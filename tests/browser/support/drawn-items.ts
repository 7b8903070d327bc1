import type { Page } from '@playwright/test';

/** What React leaves on a component; the parts read here are those its own tools read. */
interface Fiber {
  key: string | null;
  flags: number;
  type: unknown;
  child: Fiber | null;
  sibling: Fiber | null;
  alternate: Fiber | null;
}

const takeKeys = 'takeDrawnKeys';

/**
 * Notes what is drawn on the pages that open from now on: items of lists by their keys, all else by the tag it begins
 * with, such as "header". The returned function gives what was drawn since it was last asked.
 */
export async function watchDrawnItems(page: Page): Promise<() => Promise<string[]>> {
  await page.addInitScript((name) => {
    let drawn: string[] = [];
    const WAS_DRAWN = 1;

    const tagOf = ({ type, child }: Fiber): string => {
      if (typeof type === 'string') return type;
      return child ? tagOf(child) : '';
    };
    const note = (fiber: Fiber, before: Fiber | null): void => {
      const isComponent = typeof fiber.type === 'function' || (typeof fiber.type === 'object' && fiber.type !== null);
      if (isComponent && fiber.flags & WAS_DRAWN) drawn.push(fiber.key ?? tagOf(fiber));
      // Below a component without changes, the marks are those of an earlier drawing.
      if (before && fiber.child === before.child) return;
      for (let child = fiber.child; child; child = child.sibling) note(child, child.alternate);
    };

    Object.assign(window, {
      __REACT_DEVTOOLS_GLOBAL_HOOK__: {
        supportsFiber: true,
        inject: () => 1,
        onCommitFiberUnmount: () => {},
        onPostCommitFiberRoot: () => {},
        onCommitFiberRoot: (_id: number, { current }: { current: Fiber }) => note(current, current.alternate),
      },
      [name]: () => {
        const taken = drawn;
        drawn = [];
        return taken;
      },
    });
  }, takeKeys);
  return () => page.evaluate((name) => (window as unknown as Record<string, () => string[]>)[name]?.() ?? [], takeKeys);
}
