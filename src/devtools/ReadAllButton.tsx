import { useMutation } from '@tanstack/react-query';
import { messageOf } from '../core/api/api-errors';
import { Btn } from '../ui/controls/Btn';
import { Card } from '../ui/controls/Card';
import { Row } from '../ui/controls/Rows';
import { markAllChatsRead } from './dev-api';

export function ReadAllButton() {
  const reading = useMutation({ mutationFn: markAllChatsRead });
  const { data, error, isPending, mutate } = reading;
  const outcome = error ? messageOf(error, 'Ошибка') : data !== undefined && `Прочитано чатов: ${data}`;
  return (
    <Card>
      <Row
        icon="chats"
        title="Прочитать все сообщения"
        note={<span role="status">{outcome || 'Отметит все чаты как прочитанные'}</span>}
      >
        <Btn size="sm" variant="secondary" disabled={isPending} onClick={() => mutate()}>
          {isPending ? '...' : 'Прочитать'}
        </Btn>
      </Row>
    </Card>
  );
}
