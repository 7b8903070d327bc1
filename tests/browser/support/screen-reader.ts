import type { CDPSession, Page } from '@playwright/test';

interface Spoken {
  role: string;
  name: string;
  description: string;
  /** Of a switch: whether it is on. */
  isOn?: boolean;
}

/** Uses a page as a blind person does: with the keyboard, and with what the browser tells a screen reader. */
export class ScreenReader {
  private constructor(
    private readonly page: Page,
    private readonly session: CDPSession,
  ) {}

  static async start(page: Page): Promise<ScreenReader> {
    return new ScreenReader(page, await page.context().newCDPSession(page));
  }

  /** What a screen reader says about the focused element. */
  async hear(): Promise<Spoken> {
    const { result } = await this.session.send('Runtime.evaluate', { expression: 'document.activeElement' });
    const { objectId } = result;
    const { nodes } = await this.session.send('Accessibility.getPartialAXTree', { objectId, fetchRelatives: false });
    const [node] = nodes;
    const read = (value?: { value?: unknown }) => String(value?.value ?? '');
    const checked = node?.properties?.find(({ name }) => name === 'checked');
    return {
      role: read(node?.role),
      name: read(node?.name),
      description: read(node?.description),
      ...(checked && { isOn: read(checked.value) === 'true' }),
    };
  }

  /** Presses Tab, or another key, until the element with this name has the focus. */
  async goTo(name: string | RegExp, key = 'Tab'): Promise<Spoken> {
    const passed: string[] = [];
    while (passed.length < 80) {
      const spoken = await this.hear();
      if (typeof name === 'string' ? spoken.name === name : name.test(spoken.name)) return spoken;
      passed.push(spoken.name || spoken.role);
      await this.page.keyboard.press(key);
    }
    throw new Error(`${key} does not lead to ${name}, only to: ${passed.join(', ')}`);
  }

  /** Goes to a button and presses it. */
  async press(name: string | RegExp, key?: string): Promise<void> {
    await this.goTo(name, key);
    await this.page.keyboard.press('Enter');
  }
}
