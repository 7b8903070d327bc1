/*
 * Offers two ways on from a failed page: a button that calls the `reset` it was given, and a link
 * to the chats in case the failure comes back.
 */
import { Btn } from '../ui/controls/Btn';
import { BtnLink } from '../ui/controls/BtnLink';
import type { FailureProps } from '../ui/layers/LoadFailure';
import { PageMessage } from './PageMessage';

/** Shown instead of a page that failed. */
export function PageError({ reset }: FailureProps) {
  return (
    <PageMessage title="Что-то пошло не так" text="Сообщения и черновики на месте. Попробуйте ещё раз.">
      <Btn onClick={reset}>Повторить</Btn>
      <BtnLink variant="secondary" href="/m">
        К чатам
      </BtnLink>
    </PageMessage>
  );
}
