import { endOpening } from '../../core/opening';
import { pause } from '../../platform/browser/pause';
import { confirmAction } from './confirm-action';
import { closeCovers, hasUnsavedWords } from './covers';

/**
 * Closes the dialogs and viewers that would hide what a notification or a link from outside opens. Asks the user before
 * a text is lost. Resolves with whether the way is free.
 */
export async function uncoverPanes(): Promise<boolean> {
  endOpening();
  if (closeCovers()) return true;
  // A question that was just closed has to disappear before the next one.
  await pause();
  const question = 'Окно, в котором вы пишете, закроется.';
  return (await confirmAction(question, 'Перейти')) && closeCovers({ withTexts: true });
}

/** Leaves a page as the user wishes. Asks first if words would be lost with it. */
export async function leavePage(leave: () => void): Promise<void> {
  if (!hasUnsavedWords() || (await confirmAction('Несохранённые изменения пропадут.', 'Не сохранять'))) leave();
}
