import type { ChatTopic, TopicList } from '../../core/records/chat-topics';
import { Card } from '../../ui/controls/Card';
import { Notice } from '../../ui/controls/Notice';
import { LabelEditor } from './LabelEditor';
import { LabelRow } from './LabelRow';
import type { NewLabel, TopicTarget } from './labels-api';
import { isLastTopicOn, isTopicOn } from './topics';
import styles from './Labels.module.css';

interface GroupTopicsSectionProps {
  list: TopicList;
  /** False until the topics have been loaded. */
  isKnown: boolean;
  /** Whether the user may create and delete topics. Every member can show or hide them for themselves. */
  canEdit: boolean;
  newTopic: NewLabel;
  setNewTopic: (label: NewLabel) => void;
  isCreating: boolean;
  /** The entry whose switch is being saved. */
  switching: TopicTarget | null;
  onCreate: () => void;
  onSwitch: (target: TopicTarget, isOn: boolean) => void;
  onDelete: (topic: ChatTopic) => void;
}

/** The topics of a group, with switches to show or hide them. */
export function GroupTopicsSection(props: GroupTopicsSectionProps) {
  const { list, isKnown, canEdit, newTopic, setNewTopic, isCreating, switching, onCreate, onSwitch, onDelete } = props;
  const toggleOf = (target: TopicTarget) => ({
    on: isTopicOn(list, target),
    disabled: switching === target || isLastTopicOn(list, target),
    onChange: (isOn: boolean) => onSwitch(target, isOn),
  });
  return (
    <Card title="Темы группы">
      {canEdit && (
        <LabelEditor
          placeholder="Название темы"
          colorLabel="Цвет темы"
          button="Создать тему"
          label={newTopic}
          onChange={setNewTopic}
          isCreating={isCreating}
          onCreate={onCreate}
        />
      )}
      {canEdit && <p className={styles.hint}>Выключенная тема скрыта только у вас</p>}
      <ul>
        <LabelRow title="Все" toggle={toggleOf('all')} />
        {list.topics.map((topic) => (
          <LabelRow
            key={topic.id}
            title={topic.title}
            color={topic.color}
            toggle={toggleOf(topic.id)}
            deleteTitle="Удалить тему"
            onDelete={canEdit ? () => onDelete(topic) : undefined}
          />
        ))}
      </ul>
      {isKnown && list.topics.length === 0 && <Notice state="empty" title="Тем пока нет" />}
    </Card>
  );
}
