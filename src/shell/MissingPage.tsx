/*
 * Tells the user that the address leads to no page, and links to the chats.
 */
import { BtnLink } from '../ui/controls/BtnLink';
import { PageMessage } from './PageMessage';

export function MissingPage() {
  return (
    <PageMessage title="Такой страницы нет" text="Возможно, в адресе ошибка.">
      <BtnLink href="/m">К чатам</BtnLink>
    </PageMessage>
  );
}
