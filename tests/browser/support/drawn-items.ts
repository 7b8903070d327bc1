import type { Page } from '@playwright/test';

/** React's internal data of a component. Only fields that React's own developer tools use are read here. */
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
 * Notes what is rendered on pages that open after this call. List items are noted by key, everything else by its first
 * tag, for example "header". The returned function returns the items since its last call.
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
      // Below an unchanged component, the flags belong to an earlier rendering.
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
