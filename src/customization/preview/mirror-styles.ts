/**
 * Keeps a marked copy of each style element and stylesheet link of this page's head in another
 * document. The first pass runs at once, and an observer on the head triggers later ones. A map
 * from source to copy shows what to keep, replace or remove.
 */
const SOURCES = 'style, link[rel="stylesheet"]';
const MARK = 'previewStyle';

/**
 * Copies the styles of this page into another document, also styles that load later. Returns the function that stops
 * this.
 */
export function mirrorStyles(target: Document): () => void {
  const clones = new Map<Element, Element>();
  let frame = 0;

  const mirror = () => {
    frame = 0;
    const sources = [...document.head.querySelectorAll(SOURCES)];
    for (const [source, clone] of clones) {
      if (sources.includes(source)) continue;
      clone.remove();
      clones.delete(source);
    }
    for (const source of sources) {
      const known = clones.get(source);
      const clone = cloneOf(source);
      if (known?.isEqualNode(clone)) {
        // Appending a node that is already there moves it to the end, so after the loop the copies
        // stand in source order, which the cascade depends on.
        target.head.append(known);
      } else {
        known?.remove();
        clones.set(source, clone);
        target.head.append(clone);
      }
    }
  };

  const observer = new MutationObserver(() => {
    // Many mutations before the next frame lead to one pass; mirror sets the number back to 0 to
    // allow another.
    frame ||= requestAnimationFrame(mirror);
  });
  mirror();
  observer.observe(document.head, {
    childList: true,
    subtree: true,
    characterData: true,
    attributes: true,
    attributeFilter: ['href', 'media', 'disabled', 'rel'],
  });
  return () => {
    observer.disconnect();
    cancelAnimationFrame(frame);
    for (const clone of clones.values()) clone.remove();
  };
}

function cloneOf(source: Element): Element {
  const clone = source.cloneNode(true) as HTMLElement;
  clone.dataset[MARK] = '';
  return clone;
}
