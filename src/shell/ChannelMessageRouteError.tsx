import { useEffect } from 'react';
import { Btn } from '../ui/controls/Btn';
import type { FailureProps } from '../ui/layers/LoadFailure';
import { PageMessage } from './PageMessage';

/** Shown when a link to a channel message could not be opened. */
export function ChannelMessageRouteError({ error, reset }: FailureProps) {
  useEffect(() => console.error('[ChannelMessage route error]', error), [error]);

  return (
    <PageMessage
      title="Не удалось открыть сообщение"
      text="Возможно, сообщение временно недоступно. Попробуйте ещё раз."
    >
      <Btn onClick={reset}>Повторить</Btn>
    </PageMessage>
  );
}
