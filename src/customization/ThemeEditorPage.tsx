/*
 * Lays out the theme editor: bars with mode, reset and save controls, a list of theme fields split
 * over tabs, and a preview beside it. The values live in useThemeEditor, while this page holds
 * just the picked tab and the open row. A row hands its new value to editor.change under its
 * token, and editor.own feeds both the rows and the preview, so the two draw from the same values.
 * During a save the fieldset disables the form controls inside it.
 */
import { useState } from 'react';
import { Btn } from '../ui/controls/Btn';
import { Card } from '../ui/controls/Card';
import { IconBtn } from '../ui/controls/IconBtn';
import { Subpage } from '../ui/layers/Subpage';
import { Tabs } from '../ui/controls/Tabs';
import { Modal } from '../ui/layers/Modal';
import { leavePage } from '../ui/layers/uncover-panes';
import { THEME_FIELDS, type ThemeField } from './theme-fields';
import { ThemeFieldRow } from './ThemeFieldRow';
import { ThemePreview } from './preview/ThemePreview';
import { useThemeEditor } from './use-theme-editor';
import styles from './ThemeEditor.module.css';

const MODES = [
  { mode: 'light', label: 'Светлая' },
  { mode: 'dark', label: 'Тёмная' },
] as const;

/**
 * The kinds decide which fields a tab lists, so one tab can gather several, as the text tab does
 * with sizes and fonts. A field whose kind is in no tab gets no row.
 */
const TABS: readonly { id: string; label: string; kinds: readonly ThemeField['kind'][] }[] = [
  { id: 'color', label: 'Цвета', kinds: ['color'] },
  { id: 'text', label: 'Текст', kinds: ['size', 'font'] },
  { id: 'shadow', label: 'Тени', kinds: ['shadow'] },
];

/**
 * This has to equal a token in THEME_FIELDS. Otherwise the colour tab opens with all its rows
 * closed.
 */
const FIRST_FIELD = '--color-accent';

/** Edits the user's own theme, beside a small preview of the app. */
export function ThemeEditorPage({ onBack }: { onBack: () => void }) {
  const editor = useThemeEditor();
  const [tabId, setTabId] = useState('color');
  // Holds at most one token, so opening a row closes the one that was open before. Null means that
  // all rows are closed.
  const [openToken, setOpenToken] = useState<string | null>(FIRST_FIELD);
  // An id that matches no tab gives an empty list, and so no rows.
  const kinds = TABS.find(({ id }) => id === tabId)?.kinds ?? [];

  const handleTab = (id: string) => {
    setTabId(id);
    // The open token belongs to the tab being left, so it can't stay. Coming back to the colours
    // opens the accent row again, whichever colour was open earlier.
    setOpenToken(id === 'color' ? FIRST_FIELD : null);
  };

  return (
    <Subpage wide title="Конструктор темы" subtitle="Настройте цвета, шрифты и тени" onBack={onBack}>
      <div className={styles.bar}>
        <Btn size="sm" variant="secondary" onClick={() => void leavePage(onBack)}>
          Вся кастомизация
        </Btn>
        <Btn
          size="sm"
          variant="secondary"
          disabled={editor.isSaving || !editor.isLoaded}
          onClick={() => void editor.save({ reset: true })}
        >
          Сбросить к системной теме
        </Btn>
      </div>
      <div className={styles.bar}>
        <div role="group" aria-label="Редактируемая тема" className={styles.modes}>
          {MODES.map(({ mode, label }) => (
            <button key={mode} type="button" aria-pressed={mode === editor.mode} onClick={() => editor.setMode(mode)}>
              {label}
            </button>
          ))}
        </div>
        <IconBtn
          icon="refresh"
          title="Сбросить всю тему"
          disabled={editor.isSaving}
          onClick={() => void editor.clear()}
        />
        <p role="status" className={styles.status}>
          {editor.status}
        </p>
        <Btn size="sm" disabled={!editor.canSave} onClick={() => void editor.save()}>
          {editor.isSaving ? 'Сохраняем…' : 'Сохранить'}
        </Btn>
      </div>
      <div className={styles.columns}>
        <fieldset aria-label="Настройки темы" disabled={editor.isSaving} className={styles.controls}>
          <Card>
            <Tabs label="Настройки оформления" tabs={TABS} activeId={tabId} onPick={handleTab} />
            {THEME_FIELDS.filter(({ kind }) => kinds.includes(kind)).map((field) => {
              const { token } = field;
              const isOpen = token === openToken;
              return (
                <ThemeFieldRow
                  key={token}
                  field={field}
                  own={editor.own[token]}
                  shown={editor.shown[token] ?? ''}
                  isOpen={isOpen}
                  onToggle={() => setOpenToken(isOpen ? null : token)}
                  onChange={(value) => editor.change(token, value)}
                />
              );
            })}
          </Card>
        </fieldset>
        <PreviewColumn mode={editor.mode} overrides={editor.own} />
      </div>
    </Subpage>
  );
}

/**
 * The small and the full preview are two separate ThemePreview instances. They get the same mode
 * and overrides, but the picked screen and the test messages belong to each one and don't carry
 * over. Hiding the small preview or closing the full one unmounts it, so it starts afresh when it
 * is shown again.
 */
function PreviewColumn(theme: { mode: 'light' | 'dark'; overrides: Record<string, string> }) {
  const [isShown, setIsShown] = useState(true);
  const [isFull, setIsFull] = useState(false);
  return (
    <section aria-label="Предпросмотр темы" className={styles.preview}>
      <Card>
        <div className={styles.previewBar}>
          <b>Предпросмотр</b>
          <Btn size="sm" variant="ghost" onClick={() => setIsShown(!isShown)}>
            {isShown ? 'Скрыть' : 'Показать'}
          </Btn>
          <Btn size="sm" variant="ghost" onClick={() => setIsFull(true)}>
            На весь экран
          </Btn>
        </div>
        {isShown && <ThemePreview {...theme} />}
      </Card>
      {isFull && (
        <Modal title="Предпросмотр темы" className={styles.fullPreview} onClose={() => setIsFull(false)}>
          <ThemePreview full {...theme} onEscape={() => setIsFull(false)} />
        </Modal>
      )}
    </section>
  );
}
