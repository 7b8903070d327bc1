/** Two presses as close as this are a double click or a double tap. */
const DOUBLE_PRESS_MS = 500;
const DOUBLE_PRESS_PX = 24;

const EVENTS = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const;
const CONTROL = 'a, button, input, label, textarea';

interface Press {
  event: MouseEvent;
  /** Where a press on no control lands, such as the area around a dialog. */
  pressed: Element | null;
  control: Element | null;
  list: Element | null;
}

/**
 * Many people press everything twice. When the first press has closed something, the second one would reach what lies
 * behind it, and open a photo or select a word. So it does nothing there. What has only appeared since the first press
 * takes the second one. Returns a function that ends this.
 */
export function stopStrayPresses(): () => void {
  let first: Press | undefined;
  let isStray = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let added: Node[] = [];
  const noteAdded = (changes: MutationRecord[]) => {
    for (const { addedNodes } of changes) added.push(...addedNodes);
  };
  const watcher = new MutationObserver(noteAdded);
  const stopWatching = () => {
    clearTimeout(timer);
    watcher.disconnect();
    added = [];
  };

  const isMeant = ({ control }: Press): boolean => {
    noteAdded(watcher.takeRecords());
    return control !== null && added.some((node) => node.contains(control));
  };
  const handlePointerDown = (event: MouseEvent) => {
    const press = readPress(event);
    isStray = first !== undefined && isSecondPress(first, press) && hasVanished(first, press) && !isMeant(press);
    if (isStray) return;
    first = press;
    stopWatching();
    watcher.observe(document.body, { childList: true, subtree: true });
    timer = setTimeout(stopWatching, DOUBLE_PRESS_MS);
  };
  const handlePress = (event: MouseEvent) => {
    if (event.type === 'pointerdown') handlePointerDown(event);
    const isByKey = event.type === 'click' && event.detail === 0;
    if (!isStray || isByKey) return;
    event.stopPropagation();
    // The text keeps the focus. A finger can still scroll.
    if (event.type === 'mousedown' || event.type === 'click') event.preventDefault();
  };

  const listening = new AbortController();
  for (const type of EVENTS) {
    window.addEventListener(type, handlePress, { capture: true, signal: listening.signal });
  }
  return () => {
    listening.abort();
    stopWatching();
  };
}

function readPress(event: MouseEvent): Press {
  const pressed = event.target instanceof Element ? event.target : null;
  return { event, pressed, control: pressed?.closest(CONTROL) ?? null, list: pressed?.closest('ul') ?? null };
}

const isSecondPress = ({ event: first }: Press, { event }: Press): boolean =>
  event.timeStamp - first.timeStamp < DOUBLE_PRESS_MS &&
  Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY) < DOUBLE_PRESS_PX;

/**
 * The same button of the page below, such as "Назад", may be meant as well. So may the next item of a list, which moves up
 * when one is removed.
 */
const hasVanished = ({ pressed, control, list }: Press, next: Press): boolean =>
  (control ?? pressed)?.checkVisibility?.({ visibilityProperty: true }) === false &&
  (!list || list !== next.list) &&
  (!control || nameOf(control) !== nameOf(next.control));

const nameOf = (control: Element | null): string | null | undefined =>
  control?.ariaLabel || control?.getAttribute('title') || control?.textContent;
