/*
 * Shows either the list of profile sections or the editor of one section; the parent chooses
 * through section and learns of clicks through onOpen. SectionEditor looks up the form in FORMS,
 * gives it the signed-in user and the saving state, and puts the outcome of the last save below
 * it. The forms thus share one way of saving and need not show success messages themselves.
 */
import type { ComponentType } from 'react';
import { useAuthStore } from '../../core/stores/auth-store';
import { Card } from '../../ui/controls/Card';
import { LinkRow } from '../../ui/controls/Rows';
import { TCIcon } from '../../ui/look/TCIcon';
import { PROFILE_EDITOR_SECTIONS, type ProfileEditorSectionId } from './editor-sections';
import { ProfileAppearanceForm, type ProfileFormProps } from './ProfileAppearanceForm';
import { ProfileContactForms } from './ProfileContactForms';
import { ProfileCoverForm } from './ProfileCoverForm';
import { ProfileLinksForm } from './ProfileLinksForm';
import { ProfilePasswordForm } from './ProfilePasswordForm';
import { ProfileReviewForm } from './ProfileReviewForm';
import { ProfileTextForm } from './ProfileTextForm';
import { type SaveNote, useProfileSave } from './use-profile-save';
import styles from './Editor.module.css';

/**
 * The Record type demands a form for every section id, so a new id without one fails to compile.
 */
const FORMS: Record<ProfileEditorSectionId, ComponentType<ProfileFormProps>> = {
  appearance: ProfileAppearanceForm,
  contacts: ProfileContactForms,
  social: ProfileLinksForm,
  description: ProfileTextForm,
  access: ProfilePasswordForm,
  personalization: ProfileCoverForm,
  comment: ProfileReviewForm,
};

interface ProfileAccountSectionsProps {
  /** The open section. Without it, the list of all sections is shown. */
  section?: ProfileEditorSectionId;
  /**
   * Called with the id of the clicked row. Opening the section is up to the parent, which passes
   * the id back as section.
   */
  onOpen?: (section: ProfileEditorSectionId) => void;
}

/** Edits the user's public profile, section by section. */
export function ProfileAccountSections({ section, onOpen }: ProfileAccountSectionsProps) {
  return (
    <section aria-label="Расширенные настройки профиля" className={styles.sections}>
      {section ? (
        <SectionEditor key={section} section={section} />
      ) : (
        <Card>
          {PROFILE_EDITOR_SECTIONS.map(({ id, label, description, ...look }) => (
            <LinkRow key={id} {...look} title={label} note={description} onClick={() => onOpen?.(id)} />
          ))}
        </Card>
      )}
    </section>
  );
}

/**
 * The parent keys this by section, so the saving state and the note of one section do not carry
 * over to the next. The form inside is keyed by user id, so a draft is not kept for a different
 * user.
 */
function SectionEditor({ section }: { section: ProfileEditorSectionId }) {
  const user = useAuthStore((state) => state.user);
  // The form and the outcome below it must share this one result; a second call of the hook would
  // have its own note.
  const saving = useProfileSave();
  const Form = FORMS[section];
  // Stands after the hooks, which have to run in the same order on every render.
  if (!user) return null;
  return (
    <>
      <Card>
        <Form key={user.id} user={user} {...saving} />
      </Card>
      {saving.note && <Outcome {...saving.note} />}
    </>
  );
}

/** The result of the last change. */
const Outcome = ({ hasFailed, text }: SaveNote) => (
  <Card>
    <p role={hasFailed ? 'alert' : 'status'} className={hasFailed ? styles.failure : styles.success}>
      <TCIcon name={hasFailed ? 'warn' : 'check'} size={17} />
      <span>{text}</span>
    </p>
  </Card>
);
