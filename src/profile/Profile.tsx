/*
 * Builds the whole profile column. `useShownChat` merges the chat it was given, the stored chat
 * and the loaded profile into one `chat`, and nearly everything below is derived from that result,
 * so the merge has to come first. `opened` selects the one part that may lie over the column.
 * `work` is shared by the head and the settings, so an action started in one is known to the
 * other. A finished block comes back through `setBlockedByMe` and enters the next merge.
 */
import { useQuery } from '@tanstack/react-query';
import { Fragment, useRef, useState } from 'react';
import type { CallKind } from '../calls/call-store';
import { membersQuery } from '../composer/composer-api';
import type { Chat } from '../core/records/chat';
import { isDirectChat } from '../core/records/chat-rights';
import { isPlaceholderId } from '../core/records/chat-id';
import { createPeerPlaceholder, UNKNOWN_NAME } from '../core/records/peer-placeholder';
import { useAuthStore } from '../core/stores/auth-store';
import { useChatStore } from '../core/stores/chat-store';
import { useSwitch } from '../core/stores/switches';
import { isNumericId } from '../core/text/ids';
import { useLightboxStore } from '../message/viewer/lightbox-store';
import { QueryNotice } from '../ui/controls/Notice';
import { lateDialog } from '../ui/layers/late';
import { IconTile } from '../ui/look/IconTile';
import { BusinessCard } from './BusinessCard';
import { FriendButton } from './friendship/FriendButton';
import { ChatMediaGallery } from './gallery/ChatMediaGallery';
import { usePeerProfile } from './load-peer-profile';
import { MembersPanel } from './MembersPanel';
import { FriendsPanel } from './FriendsPanel';
import { OpenChatCard } from './OpenChatCard';
import { readProfileCover } from './profile-cover';
import { profileInfoRows } from './profile-facts';
import { ProfileHead } from './ProfileHead';
import { ProfileInfoRows, WaitingInfoRows } from './ProfileInfoRows';
import type { ProfilePanelProps } from './ProfilePanel';
import { ProfileQrDialog } from './ProfileQrDialog';
import { ProfileSettings } from './ProfileSettings';
import { ProfileTopbar } from './ProfileTopbar';
import type { PeerProfile } from './read-peer-profile';
import { useProfileMotion } from './use-profile-motion';
import styles from './Profile.module.css';

/**
 * Imported dynamically, so the dialog is no static dependency of the profile. `then` hands on the
 * named export as the component.
 */
const EmergencyAlertModal = lateDialog(() =>
  import('../notifications/emergency/EmergencyAlertModal').then((module) => module.EmergencyAlertModal),
);

interface ProfileProps extends ProfilePanelProps {
  isClosing: boolean;
  onBack: () => void;
}

/** The part that covers the profile. */
type Opened = 'members' | 'friends' | 'qr' | 'alert' | null;

/**
 * The action that the service is carrying out. Only one runs at a time, because a call and blocking exclude each other.
 */
export type ProfileWork = CallKind | 'block' | null;

/** All information about one chat or person, in one column. */
export function Profile({
  chat: given,
  isClosing,
  onBack,
  onClose,
  onOpenUserProfile,
  onOpenChat,
  onChatRemoved,
  hideOpenChat,
}: ProfileProps) {
  const scroller = useRef<HTMLDivElement>(null);
  // One value instead of a flag for each part, so two parts cannot be open together.
  const [opened, setOpened] = useState<Opened>(null);
  const [work, setWork] = useState<ProfileWork>(null);
  const me = useAuthStore(({ user }) => user);
  const shows = { showChatId: useSwitch('showChatId'), showUserId: useSwitch('showUserId') };
  // A direct chat marked `saved` does not count as personal: it passes no peer id to the profile
  // query and gets no encryption, friend or alert part.
  const isPersonal = isDirectChat(given) && !given.saved;
  // Called for groups as well, with `undefined`, because a hook may not be skipped between
  // renders.
  const profile = usePeerProfile(isPersonal ? given.peerId : undefined);
  const { data: peer, isFetching, dataUpdatedAt } = profile;
  // The service does not tell whether people without a chat are blocked, so the profile remembers it.
  const [blockedByMe, setBlockedByMe] = useState(given.blockedByMe);
  // The remembered block state matters only while the store has no chat for this person; a stored
  // chat brings its own. In React Query a `dataUpdatedAt` of 0 means that no result has been
  // stored yet, so a `peer` that is present at that moment is treated as coming from the cache.
  const chat = useShownChat({ ...given, blockedByMe }, peer, dataUpdatedAt === 0);
  // Fetches only while the members panel is open. The id is that of the merged chat, which can
  // differ from the given one.
  const members = useQuery({ ...membersQuery(chat.id), enabled: opened === 'members' });
  // Without a signed-in user this is false, so a missing peer id cannot pass for the user's own.
  const isSelf = Boolean(me && chat.peerId === me.id);
  // Nobody should be blocked or alarmed by a page that cannot even tell their name.
  const isNameless = isPersonal && !peer && isPlaceholderId(chat.id) && chat.name === UNKNOWN_NAME;

  const { avatar, name, peerId } = chat;
  // Stays `undefined` without an avatar, so neither the head nor the scroll motion gets a picture
  // to open.
  const openPicture = avatar
    ? () => useLightboxStore.getState().openMedia([{ url: avatar, kind: 'photo', name, senderName: name }])
    : undefined;
  const motion = useProfileMotion(scroller, openPicture);

  // For a person only the bio counts. For the rest the trimmed description comes first; one made
  // of spaces trims to an empty string and falls through to the bio.
  const about = isPersonal ? chat.bio : chat.description?.trim() || chat.bio;
  const rows = profileInfoRows({ chat, peer, canOpenPeople: Boolean(onOpenUserProfile), shows });
  const closePart = () => setOpened(null);
  // All of these must hold: a personal chat with a known name and a peer id, not the user's own,
  // and no block in either direction. Otherwise the top bar gets no alert handler.
  const canAlert = isPersonal && !isNameless && !isSelf && Boolean(peerId) && !chat.blockedByMe && !chat.blockedByThem;

  // A nameless page has two states: while the query runs the head shows placeholders, and once it
  // has stopped the notice replaces the head. Gallery and settings are left out in both. The
  // opened parts are siblings of the top bar and the scroller, not children of the scroller,
  // because `PeoplePart` makes the other children of its parent inert.
  return (
    <>
      <ProfileTopbar
        chat={chat}
        isCompact={motion.isCompact}
        onBack={onBack}
        onOpenUserProfile={onOpenUserProfile}
        onOpenQr={() => setOpened('qr')}
        onOpenAlert={canAlert ? () => setOpened('alert') : undefined}
      />
      <div ref={scroller} className={styles.column} onScroll={motion.handleScroll}>
        {isNameless && !isFetching ? (
          <QueryNotice query={profile} icon="user" failure="Не удалось загрузить профиль" />
        ) : (
          <ProfileHead
            chat={chat}
            cover={peer?.cover ?? (isSelf ? readProfileCover(me) : undefined)}
            social={peer?.social}
            isSelf={isSelf}
            isWaiting={isNameless}
            isClosing={isClosing}
            work={work}
            onWork={setWork}
            onOpenPicture={openPicture}
            onOpenChat={onOpenChat}
            onClose={onClose}
          />
        )}
        {(chat.kind === 'group' || chat.kind === 'channel') && onOpenChat && !hideOpenChat && (
          <OpenChatCard chat={chat} onOpen={() => onOpenChat(chat)} />
        )}
        {about && (
          <section className={styles.part}>
            <p className={styles.about}>{about}</p>
          </section>
        )}
        {rows.length > 0 && (
          <ProfileInfoRows
            rows={rows}
            chatId={chat.id}
            onOpenPerson={onOpenUserProfile}
            onOpenPart={(part) => setOpened(part)}
          />
        )}
        {rows.length === 0 && isFetching && <WaitingInfoRows />}
        {peer?.business && <BusinessCard card={peer.business} />}
        {!isNameless && (
          <>
            {isPersonal && <Encryption isSecret={chat.kind === 'secret'} />}
            {isPersonal && !isSelf && peerId && (
              <section className={styles.part}>
                <FriendButton userId={peerId} />
              </section>
            )}
            {/* A question about a chat must not go on with the next chat of the same person. */}
            <Fragment key={chat.id}>
              <ChatMediaGallery chatId={chat.id} />
              <ProfileSettings
                chat={chat}
                isSelf={isSelf}
                work={work}
                onWork={setWork}
                onBlocked={setBlockedByMe}
                onClose={onClose}
                onChatRemoved={onChatRemoved}
              />
            </Fragment>
          </>
        )}
      </div>
      {opened === 'members' && (
        <MembersPanel members={members.data ?? []} loading={members.isFetching} onClose={closePart} />
      )}
      {opened === 'friends' && peerId && <FriendsPanel userId={peerId} onClose={closePart} />}
      {opened === 'qr' && chat.login && <ProfileQrDialog login={chat.login} onClose={closePart} />}
      {opened === 'alert' && peerId && (
        <EmergencyAlertModal recipientId={peerId} recipientName={name} onClose={closePart} />
      )}
    </>
  );
}

/**
 * The current record of the chat. For a person without a chat, the loaded profile is shown instead. With `isFromBefore`
 * the profile comes from the cache, and only fills in fields that the chat is missing.
 */
function useShownChat(given: Chat, peer: PeerProfile | undefined, isFromBefore: boolean): Chat {
  const isPlaceholder = isPlaceholderId(given.id);
  // Of the chats with a real id, only unsaved ones of kind `dm` are tied to a person. A secret
  // chat is therefore looked up by its own id alone and is not swapped for the ordinary chat with
  // the same peer.
  const hasPerson = isPlaceholder || (given.kind === 'dm' && isNumericId(given.id) && !given.saved);
  /** The person stays, also when the chat was deleted on another device since its profile was opened. */
  const person = hasPerson ? given.peerId : undefined;
  // Searches by id first and then by person. A placeholder skips the first search, so it gives way
  // to the real chat once the store has one: a placeholder for peer `7` shows chat `120` if that
  // is a `dm` whose `peerId` is `7`.
  const known = useChatStore(
    ({ chats }) =>
      chats.find(({ id }) => id === given.id && !isPlaceholder) ??
      (person
        ? chats.find(({ id, kind, peerId, saved }) => {
            // A secret chat with the same peer fails on `kind`, and a stored placeholder fails on
            // its id, so neither can stand in for the person's ordinary chat.
            return kind === 'dm' && peerId === person && !saved && !isPlaceholderId(id);
          })
        : undefined),
  );
  // Used when the store has no match. Loaded fields go over the given details, but an empty loaded
  // name or empty initials do not wipe out the given ones.
  const chat = known ?? {
    ...(person ? createPeerPlaceholder(person, given) : given),
    ...(peer && { ...peer.fields, name: peer.name || given.name, initials: peer.initials || given.initials }),
  };
  if (!peer) return chat;
  // Cached values may be older than the chat, so they must not replace anything the chat already
  // has.
  if (isFromBefore) return { ...chat, ...missingIn(chat, peer.fields) };
  // A freshly loaded profile fills in just these two fields here, so a stored chat keeps its other
  // values. `||` also replaces an empty string, unlike the cached case above.
  return { ...chat, bio: chat.bio || peer.shortInfo, phone: chat.phone || peer.publicPhone };
}

/**
 * Tests for `undefined`, not for truthiness, so `false`, `0` and an empty string count as known.
 * If the chat has `a: false` and no `b`, the fields `{ a: true, b: 1 }` yield only `{ b: 1 }`.
 */
const missingIn = (chat: Chat, fields: PeerProfile['fields']): PeerProfile['fields'] =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => chat[name as keyof typeof fields] === undefined));

/**
 * The wording follows from the chat kind alone: `secret` gets the end-to-end text, every other
 * personal chat the transport text.
 */
function Encryption({ isSecret }: { isSecret: boolean }) {
  return (
    <section className={styles.part}>
      <div className={styles.row}>
        <IconTile icon="shield" tone="green" />
        <span className={styles.text}>
          <b>{isSecret ? 'Сквозное шифрование' : 'Транспортное шифрование'}</b>
          <small>{isSecret ? 'Ключи хранятся на устройствах' : 'Защищено TLS'}</small>
        </span>
      </div>
    </section>
  );
}
