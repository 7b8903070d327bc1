/*
 * Loads the business settings, lets the cards edit a draft of them and saves the draft over
 * whatever the service holds by then. The form keeps three versions of the draft: the one last
 * read, the one on screen and the one last submitted. A save reads the settings again, applies the
 * user's changes to them and sends the result. The answer then becomes the new base, and anything
 * typed in the meantime is carried over to it. The cards hold no settings of their own, except for
 * quick replies still being typed, which are collected before a save.
 */
import { useMutation, useQuery } from '@tanstack/react-query';
import { useRef, useState } from 'react';
import { useUnsavedForm } from '../ui/layers/covers';
import { useToastIfLeft } from '../ui/layers/refusals';
import { messageOf } from '../core/api/api-errors';
import { ownKey } from '../core/api/query-client';
import { saveOver } from '../core/api/save-over';
import { isSameData } from '../core/text/same-data';
import { Btn } from '../ui/controls/Btn';
import { Card, CardColumns } from '../ui/controls/Card';
import { QueryNotice } from '../ui/controls/Notice';
import { useDoneMark } from '../ui/hooks/use-done-mark';
import { TCIcon } from '../ui/look/TCIcon';
import { RefusalNote } from '../ui/RefusalNote';
import { AutoReplyCard } from './AutoReplyCard';
import { BusinessProfileCard } from './BusinessProfileCard';
import { getBusinessSettings, putBusinessSettings } from './business-api';
import { type BusinessDraft, readBusinessDraft, rebaseDraft, toBusinessSettings } from './business-draft';
import { resetQuickReplies } from './quick-replies';
import { QuickRepliesCard, type QuickRepliesHandle } from './QuickRepliesCard';
import { WorkHoursCard } from './WorkHoursCard';
import styles from './Business.module.css';

/** The settings of a business: its presentation and its automatic replies. */
export function BusinessPage() {
  const settings = useQuery({
    queryKey: ownKey('business'),
    queryFn: ({ signal }) => getBusinessSettings(signal),
    // The settings are loaded at each opening, but never again while the user is editing.
    gcTime: 0,
    staleTime: 'static',
  });
  if (!settings.data) {
    return (
      <Card title="Бизнес">
        <QueryNotice query={settings} failure="Не удалось загрузить настройки бизнеса" />
      </Card>
    );
  }
  // Mounted only once the data is there, because the form copies it into its state a single time.
  return <BusinessForm loaded={settings.data} />;
}

const SAVED_MS = 3000;

interface Form {
  /** The settings that the page has read last. The user's changes are the difference to them. */
  known: BusinessDraft;
  draft: BusinessDraft;
  /** The draft as it was when the user saved it last. */
  pressed: BusinessDraft;
}

function BusinessForm({ loaded }: { loaded: Record<string, unknown> }) {
  // All three versions start as the same object, so a new form has no unsaved changes. A later
  // change of the loaded prop does not reach the state.
  const [form, setForm] = useState<Form>(() => {
    const known = readBusinessDraft(loaded);
    return { known, draft: known, pressed: known };
  });
  /** The same, for saves that have waited for an earlier one. */
  const latest = useRef(form);
  // Writes the ref before the state. Several updates can run before the next render, and each must
  // build on the one before it: during a save, takeTyped changes the draft and the next update
  // copies that draft to pressed. With the rendered form as the base, the second update would undo
  // the first.
  const update = (change: (form: Form) => Partial<Form>) => {
    latest.current = { ...latest.current, ...change(latest.current) };
    setForm(latest.current);
  };
  // Replaces top-level fields of the draft. Whoever changes one part of the profile or of the
  // hours must pass the complete object, as the handlers below do.
  const change = (fields: Partial<BusinessDraft>) => update(({ draft }) => ({ draft: { ...draft, ...fields } }));
  const { profile, hasHours, hours, greeting, away, quickReplies } = form.draft;
  const replies = useRef<QuickRepliesHandle>(null);
  const toastIfLeft = useToastIfLeft();
  const [done, setDone] = useDoneMark<'saved'>(SAVED_MS);
  const saving = useMutation({
    mutationFn: async () => {
      // Must come first, so that replies still being typed are part of the draft that is marked as
      // pressed. It throws while media are being uploaded, and the mutation then fails before
      // anything is read or sent.
      replies.current?.takeTyped();
      update(({ draft }) => ({ pressed: draft }));
      return saveOver(
        'business',
        getBusinessSettings,
        (settings) => {
          // Read from the ref when this callback runs, not when the button was pressed. A save
          // that had to wait then compares with the base that the earlier save has left behind.
          const { known, pressed } = latest.current;
          // The difference between known and pressed is what the user has changed. It is applied
          // to the settings just read, so that changes from another device are not overwritten
          // with old values from this page.
          const merged = rebaseDraft(known, pressed, readBusinessDraft(settings));
          return { sent: pressed, settings: toBusinessSettings(merged, settings) };
        },
        async ({ sent, settings }) => ({ sent, saved: readBusinessDraft(await putBusinessSettings(settings)) }),
      );
    },
    // The base here is the draft that was sent, not known, because its changes are already
    // contained in the saved settings. For example, if the greeting was sent as "Hi" and now reads
    // "Hi there", only that later edit counts as a change and stays unsaved. The pressed draft
    // moves along too, since a waiting save will compare it with the new known.
    onSuccess: ({ sent, saved }) => {
      // Shows what other devices have saved, and keeps what the user has typed since.
      update(({ draft, pressed }) => ({
        known: saved,
        draft: rebaseDraft(sent, draft, saved),
        pressed: rebaseDraft(sent, pressed, saved),
      }));
      resetQuickReplies();
      setDone('saved');
    },
    onError: (error) => toastIfLeft('Не удалось сохранить настройки бизнеса', error),
  });
  // True only while the draft on screen is the one being saved. Typing one more letter makes draft
  // and pressed differ, so the button is enabled again and the newer draft can be saved as well.
  const isSaving = saving.isPending && isSameData(form.pressed, form.draft);
  // A draft that is just being saved does not count as unsaved. If the save fails, isPending
  // becomes false while the draft still differs from known, and the form counts as unsaved again.
  useUnsavedForm(!isSameData(form.draft, form.known) && !isSaving);

  return (
    <CardColumns>
      <div>
        <BusinessProfileCard profile={profile} onChange={(fields) => change({ profile: { ...profile, ...fields } })} />
        <WorkHoursCard
          isOn={hasHours}
          hours={hours}
          onSwitch={(isOn) => change({ hasHours: isOn })}
          onChange={(days) => change({ hours: { ...hours, ...days } })}
        />
      </div>
      <div>
        <AutoReplyCard
          icon="chat"
          tone="green"
          title="Автоответ на первое сообщение"
          note="Отправляется новым собеседникам автоматически"
          placeholder="Текст приветствия…"
          reply={greeting}
          onChange={(reply) => change({ greeting: reply })}
        />
        <AutoReplyCard
          icon="mute"
          tone="orange"
          title="Ответ вне рабочего времени"
          note="Автоматически отправляется когда вы недоступны"
          placeholder="Текст сообщения при отсутствии…"
          reply={away}
          onChange={(reply) => change({ away: reply })}
        />
        <QuickRepliesCard
          ref={replies}
          replies={quickReplies}
          onChange={(changeReplies) =>
            update(({ draft }) => ({ draft: { ...draft, quickReplies: changeReplies(draft.quickReplies) } }))
          }
        />
        <RefusalNote refusal={saving.error && { message: messageOf(saving.error, 'Ошибка сохранения') }} />
        {done && saving.isSuccess && (
          <Card>
            <p role="status" className={styles.saved}>
              <TCIcon name="check-single" size={18} />
              Сохранено
            </p>
          </Card>
        )}
        <Btn disabled={isSaving} onClick={() => saving.mutate()}>
          {isSaving ? 'Сохранение…' : 'Сохранить всё'}
        </Btn>
      </div>
    </CardColumns>
  );
}
