/**
 * Answers can overtake each other on their way. One that was asked for before another that is already on screen is out of
 * date:
 *
 *   const order = createAnswerOrder();
 *   const isNewest = order.ask();
 *   const list = await loadList();
 *   if (isNewest()) show(list);
 */
export function createAnswerOrder() {
  let asked = 0;
  let taken = 0;

  return {
    /** Call this when asking. The returned function tells, once, whether the answer may be taken in. */
    ask(): () => boolean {
      const turn = (asked += 1);
      return () => {
        if (turn < taken) return false;
        taken = turn;
        return true;
      };
    },
    /** Drops the answers that are still on their way, because something newer is known. */
    overtake(): void {
      taken = asked += 1;
    },
  };
}
