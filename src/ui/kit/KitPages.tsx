/*
 * Renders the building blocks of a page: notices for loading, empty and failed content, cards with
 * rows and a form, and a small example page that can be entered and left. Only the example page
 * has state. Nearly all other actions share one handler that shows a toast, so a press is seen to
 * arrive without any data being changed.
 */
import { useState } from 'react';
import { Btn } from '../controls/Btn';
import { Card, CardColumns, CardForm } from '../controls/Card';
import { IconBtn } from '../controls/IconBtn';
import { Input } from '../controls/Input';
import { Notice } from '../controls/Notice';
import { PageFrame } from '../controls/PageFrame';
import { Subpage } from '../layers/Subpage';
import { LinkRow } from '../controls/Rows';
import { showInAppToast } from '../layers/in-app-toast';
import { RefusalNote } from '../RefusalNote';
import { KitCard } from './KitCard';
import styles from './Kit.module.css';

/** The elements of pages: frames, cards, and the notices shown while there is no content. */
export function KitPages() {
  return (
    <>
      <Notices />
      <Cards />
      <KitCard title="Страница">
        <div className={styles.frame}>
          <ExamplePage />
        </div>
      </KitCard>
    </>
  );
}

/**
 * Made once outside the components, so both failed notices get the same error object on every
 * render.
 */
const REASON = new Error('Сервер временно недоступен');
/**
 * Besides the retry buttons, this answers the rows, the form and the back button of the example
 * page. It ignores whatever arguments they pass.
 */
const retry = () => showInAppToast({ title: 'Ещё раз' });

function Notices() {
  return (
    <KitCard title="Загрузка, пусто, ошибка">
      <Card>
        <Notice state="loading" />
      </Card>
      <Card>
        <Notice state="empty" title="Сеансов нет" note="Войдите с другого устройства" />
      </Card>
      <Card>
        <Notice state="failed" title="Не удалось загрузить сеансы" error={REASON} onRetry={retry} />
      </Card>
      <RefusalNote refusal={{ message: 'Не удалось сохранить', reason: 'Этот логин уже занят' }} />
      <Notice state="empty" icon="note" title="Нет заметок" note="Нажмите +, чтобы создать первую" />
      <Notice state="failed" icon="note" title="Не удалось загрузить заметки" error={REASON} onRetry={retry} />
    </KitCard>
  );
}

/**
 * The button has type "submit" and no onClick of its own: saving is meant to go through the
 * onSubmit of CardForm.
 */
function Cards() {
  return (
    <KitCard title="Карточки">
      <Card title="Участники" icon="users" action={<IconBtn icon="plus" title="Добавить" />}>
        <LinkRow icon="user" title="Анна Вересова" note="Владелец" onClick={retry} />
      </Card>
      <Card title="Основные данные">
        <CardForm onSubmit={retry}>
          <Input label="Название группы" defaultValue="Мастерская" />
          <Btn type="submit">Сохранить</Btn>
        </CardForm>
      </Card>
    </KitCard>
  );
}

function ExamplePage() {
  // Chooses what stands inside the same PageFrame: the columns, or a Subpage in their place. The
  // row "Имя" sets it, and the subpage's onBack clears it. The frame's own onBack does not touch
  // it and only shows a toast.
  const [isInside, setIsInside] = useState(false);
  return (
    <PageFrame title="Аккаунт" subtitle="имя, телефон, фото" onBack={retry}>
      {isInside ? (
        <Subpage title="Имя" onBack={() => setIsInside(false)}>
          <Card>
            <Notice state="empty" title="Страница внутри страницы" />
          </Card>
        </Subpage>
      ) : (
        <CardColumns>
          <div>
            <Card>
              <LinkRow icon="user" title="Имя" note="Видно всем" onClick={() => setIsInside(true)} />
            </Card>
          </div>
          <div>
            <Card>
              <LinkRow icon="key" tone="green" title="Пароль" onClick={retry} />
            </Card>
          </div>
        </CardColumns>
      )}
    </PageFrame>
  );
}
