/*
 * Reads the chats and the settings from their stores and builds the folders page from them. The
 * built-in lists get one row each, with a count of chats and a button that hides or shows the
 * list. The user's own folders go to `OwnFolders` with the same set of hidden ids, and
 * `NewFolderForm` adds to them. Nothing is kept here: a toggle changes the settings elsewhere, and
 * the page follows when the store changes.
 */
import { useMemo } from 'react';
import { ALL_CHATS_FOLDER_ID, normalizeFolders, toggleFolderHidden } from '../../chats/folders-api';
import { isListedOfficialChat } from '../../chats/official-chats';
import { filterChatsBySection } from '../../chatlist/chat-sections';
import type { Chat } from '../../core/records/chat';
import { DEFAULT_HIDDEN_FOLDER_IDS } from '../../core/sections';
import { useChatStore } from '../../core/stores/chat-store';
import { useSettingsStore } from '../../core/stores/settings-store';
import { Card, CardColumns } from '../../ui/controls/Card';
import { Row } from '../../ui/controls/Rows';
import { BUILT_IN_FOLDERS } from './built-in-folders';
import { NewFolderForm } from './NewFolderForm';
import { OwnFolders } from './OwnFolders';
import { VisibilityBtn } from './VisibilityBtn';
import styles from './Folders.module.css';

/** Chooses which lists the tabs above the chats show, and in which order. */
export function FoldersSection() {
  const chats = useChatStore((state) => state.chats);
  const saved = useSettingsStore((state) => state.settings?.chatFolders);
  const hiddenIds = useSettingsStore((state) => state.settings?.extendedSettings?.hiddenFolderIds);
  // Until the settings are there, the buttons of the built-in lists stay disabled, because the
  // rows show only the default choice by then.
  const isLoaded = useSettingsStore((state) => state.settings !== null);
  // The folder for all chats is left out, since the built-in rows already have a row for it.
  const folders = useMemo(() => normalizeFolders(saved ?? []).filter(({ id }) => id !== ALL_CHATS_FOLDER_ID), [saved]);
  // The defaults apply only when nothing was saved. A saved empty list stays empty and hides
  // nothing. Ids become strings, as both kinds of rows look them up as strings.
  const hidden = new Set((hiddenIds ?? DEFAULT_HIDDEN_FOLDER_IDS).map(String));

  return (
    <CardColumns>
      <div>
        <Card>
          <NewFolderForm />
        </Card>
        <Card>
          {BUILT_IN_FOLDERS.map(({ id, formerId, label, section }) => {
            // Settings may still hold the former id: with 'personal' among the hidden ids, the row
            // 'direct' counts as hidden too.
            const isHidden = hidden.has(id) || (formerId !== undefined && hidden.has(formerId));
            return (
              <div key={id} className={isHidden ? styles.hidden : undefined}>
                <Row
                  icon="folder"
                  tone={isHidden ? 'neutral' : 'accent'}
                  title={label}
                  note={`${countChats(chats, section)} чатов`}
                >
                  <VisibilityBtn
                    name={label}
                    isHidden={isHidden}
                    disabled={!isLoaded}
                    onClick={() => toggleFolderHidden(id, formerId)}
                  />
                </Row>
              </div>
            );
          })}
        </Card>
      </div>
      <Card>
        {folders.length > 0 ? (
          <OwnFolders folders={folders} chats={chats} hiddenIds={hidden} />
        ) : (
          <p className={styles.empty}>Создайте папку и добавляйте в нее чаты через меню списка.</p>
        )}
      </Card>
    </CardColumns>
  );
}

/**
 * Official chats are picked by their own test, the other sections by the filter of the chat list.
 */
const countChats = (chats: readonly Chat[], section: string): number =>
  section === 'system' ? chats.filter(isListedOfficialChat).length : filterChatsBySection(chats, section).length;
