/*
 * Holds the whole settings window of a chat together: it loads the data, decides which section is
 * open and passes state and callbacks to it. The hooks run in `Panel` and not in the sections, so
 * their state outlives a change of section. They share one refusal state, whose message appears in
 * the foot of the window. `openSection` is the common way to change pages, and
 * `leaveSettingsSection` goes back to the main page or closes the window from there.
 */
import { type ReactNode, useRef, useState } from 'react';
import type { Chat } from '../core/records/chat';
import { memberCountOf } from '../core/records/chat-members';
import { mayManage } from '../core/records/chat-rights';
import { useChat } from '../core/stores/chat-store';
import { late } from '../ui/layers/late';
import { usePageFocus } from '../ui/hooks/use-page-focus';
import { Modal } from '../ui/layers/Modal';
import { GroupInvitesSection } from './GroupInvitesSection';
import { GroupMainPage, type GroupSettingsSection } from './GroupMainPage';
import { GroupMembersSection } from './GroupMembersSection';
import { GroupSettingsHead } from './GroupSettingsHead';
import { GroupStatusesSection } from './labels/GroupStatusesSection';
import { GroupTopicsSection } from './labels/GroupTopicsSection';
import { useInviteLinks } from './invite-links';
import { RefusalNote } from '../ui/RefusalNote';
import { useRefusals } from '../ui/layers/use-refusals';
import { useChatInfo } from './use-chat-info';
import { useMemberChanges } from './use-member-changes';
import { deleteChatForAll, useGroupSettings } from './use-group-settings';
import { useTopicsAndStatuses } from './labels/use-topics-and-statuses';
import panel from './GroupSettings.module.css';

/**
 * The statistics module is fetched through a dynamic import instead of being loaded together with
 * this panel. `late` expects the component itself, so the named export is picked from the module.
 */
const ChannelStatistics = late(() =>
  import('./statistics/ChannelStatistics').then((module) => module.ChannelStatistics),
);

/** Only the owner and admins see these sections. */
const MANAGED = new Set<GroupSettingsSection>(['statistics', 'invites']);

interface GroupSettingsPanelProps {
  chat: Chat;
  myId: string;
  onClose: () => void;
  /** Called when the chat was deleted for everybody. `onClose` follows. */
  onDeleted: () => void;
  /**
   * Optional. Without it, people in the member list cannot be opened.
   */
  onOpenUserProfile?: (userId: string) => void;
}

/**
 * The settings of a group or channel. Every member sees the members and topics. Owner and admins can also change the
 * rest.
 */
export function GroupSettingsPanel(props: GroupSettingsPanelProps) {
  // The key gives each chat its own `Panel`. Without it, a switch to another chat would keep the
  // open section and other local state of the previous one.
  return <Panel key={props.chat.id} {...props} />;
}

function Panel({ chat: given, myId, onClose, onDeleted, onOpenUserProfile }: GroupSettingsPanelProps) {
  // Prefers the chat in the store, so that changes made here or elsewhere show up. The given chat
  // is used while the store has none.
  const chat = useChat(given.id) ?? given;
  // What the user asked for, which may differ from the `section` shown below. If the rights are
  // taken away and then returned, the requested section appears again.
  const [openedSection, setSection] = useState<GroupSettingsSection>('main');
  // One object for all the hooks below, either whole or as `attempt`, so their failures meet in
  // the single note at the bottom.
  const refusals = useRefusals();
  const { refusal, attempt, forget } = refusals;
  const { members, isLoading, changeMembers, ...details } = useGroupSettings(chat.id, myId, refusals);
  // Until the details are loaded, the count comes from the chat record. A loaded count of 0 is
  // kept, because `??` skips just null and undefined.
  const memberCount = details.memberCount ?? memberCountOf(chat);
  const membership = useMemberChanges({ chatId: chat.id, members, changeMembers, attempt });
  const info = useChatInfo(chat, refusals);
  const invites = useInviteLinks(chat.id, refusals);
  const labels = useTopicsAndStatuses(chat, attempt);
  const isOwner = chat.myRole === 'owner';
  const canManage = mayManage(chat);
  // Somebody may take the user's rights away while such a section is open.
  const section = canManage || !MANAGED.has(openedSection) ? openedSection : 'main';

  // The old refusal is cleared first, so it does not appear under a section it has nothing to do
  // with. The links are requested on every visit to the invites, and the section opens without
  // waiting for them.
  const openSection = (next: GroupSettingsSection) => {
    forget();
    setSection(next);
    if (next === 'invites') void invites.load();
  };
  // Used by the window and by the button in the head, so both go back one step from a section and
  // close from the main page. `onUncover` is different: it closes from any section.
  const leaveSettingsSection = () => (section === 'main' ? onClose() : openSection('main'));

  const handleDelete = () =>
    attempt(async () => {
      // A falsy result ends here: neither callback runs and the window stays open. A rejection
      // skips them as well and goes to `attempt`.
      if (!(await deleteChatForAll(chat.id))) return;
      onDeleted();
      onClose();
    });

  // Stays undefined when no callback was given, which is how the member rows know to be plain
  // text. Otherwise the profile is opened first and the settings close after it.
  const handleOpenPerson =
    onOpenUserProfile &&
    ((userId: string) => {
      onOpenUserProfile(userId);
      onClose();
    });

  // The key on `SectionBody` mounts a new body for each section, so scroll position and focus
  // start afresh. `membership` is spread into the member section, so the names returned by
  // `useMemberChanges` must match its props. Creating the first link and creating another one are
  // the same call, since the earlier link stays valid.
  return (
    <Modal label="Настройки чата" onClose={leaveSettingsSection} onUncover={onClose}>
      <div className={panel.frame}>
        <GroupSettingsHead
          chat={chat}
          section={section}
          memberCount={memberCount}
          canManage={canManage}
          attempt={attempt}
          onLeave={leaveSettingsSection}
        />
        <SectionBody key={section}>
          {section === 'main' && (
            <GroupMainPage
              chat={chat}
              canManage={canManage}
              isOwner={isOwner}
              isLoading={isLoading}
              counts={{
                members: memberCount,
                topics: labels.list.topics.length,
                statuses: labels.statuses.length,
                invites: invites.invites.length,
              }}
              info={info}
              attempt={attempt}
              onOpen={openSection}
              onDelete={() => void handleDelete()}
            />
          )}
          {section === 'members' && (
            <GroupMembersSection
              members={members}
              memberCount={memberCount}
              loading={isLoading}
              canEdit={canManage}
              canAssignAdmins={isOwner}
              currentUserId={myId}
              onOpenMember={handleOpenPerson}
              {...membership}
            />
          )}
          {section === 'topics' && (
            <GroupTopicsSection
              list={labels.list}
              isKnown={labels.areTopicsKnown}
              canEdit={canManage}
              newTopic={labels.newTopic}
              setNewTopic={labels.setNewTopic}
              isCreating={labels.creating === 'topic'}
              switching={labels.switching}
              onCreate={() => void labels.addTopic()}
              onSwitch={(target, isOn) => void labels.switchTopic(target, isOn)}
              onDelete={(topic) => void labels.removeTopic(topic)}
            />
          )}
          {section === 'statuses' && (
            <GroupStatusesSection
              statuses={labels.statuses}
              isKnown={labels.areStatusesKnown}
              canEdit={canManage}
              newStatus={labels.newStatus}
              setNewStatus={labels.setNewStatus}
              isCreating={labels.creating === 'status'}
              onCreate={() => void labels.addStatus()}
              onDelete={(status) => void labels.removeStatus(status)}
            />
          )}
          {section === 'statistics' && <ChannelStatistics chatId={chat.id} onOpenUserProfile={handleOpenPerson} />}
          {section === 'invites' && (
            <GroupInvitesSection
              inviteLink={invites.inviteLink}
              linkLoading={invites.isCreating}
              invites={invites.invites}
              invitesLoading={invites.isLoading}
              invitesKnown={invites.isKnown}
              onCreate={() => void invites.create()}
              onRegenerate={() => void invites.create()}
              onDelete={(inviteId) => void invites.revoke(inviteId)}
            />
          )}
        </SectionBody>
        <div className={panel.foot}>
          <RefusalNote refusal={refusal} />
        </div>
      </div>
    </Modal>
  );
}

/** Each section scrolls separately. It takes the focus, and gives it back to its row when it closes. */
function SectionBody({ children }: { children: ReactNode }) {
  // `usePageFocus` works on this element. The `tabIndex` of -1 lets code focus the div without
  // adding a stop for the Tab key.
  const body = useRef<HTMLDivElement>(null);
  usePageFocus(body);
  return (
    <div ref={body} tabIndex={-1} className={panel.body}>
      {children}
    </div>
  );
}
