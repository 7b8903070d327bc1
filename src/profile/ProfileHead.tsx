/*
 * Draws the top of a profile: cover, picture, badges, name, status, links and tags, and the quick
 * actions where the person can be reached. While `isWaiting` holds, skeletons replace the picture
 * and the headline, so no placeholder name is shown. Props that the head does not name itself are
 * passed on together to `QuickActions`. `Status` subscribes to presence and typing on its own, so
 * such a change can redraw that line without the whole head.
 */
import { isDirectChat } from '../core/records/chat-rights';
import type { Chat } from '../core/records/chat';
import { useKnownPresence, useRealtimeStore } from '../core/stores/realtime-store';
import { cn } from '../ui/cn';
import { Avatar } from '../ui/look/Avatar';
import { Skeleton } from '../ui/look/Skeleton';
import { TCIcon } from '../ui/look/TCIcon';
import { BadgeRail } from './BadgeRail';
import { ContactLinks } from './ContactLinks';
import type { ProfileWork } from './Profile';
import { coverStyle, type ProfileCover } from './profile-cover';
import { profileSocialLinks, profileStatus, projectTag } from './profile-facts';
import { QuickActions } from './QuickActions';
import styles from './ProfileHead.module.css';
import { isVisibleProfileStatus } from './status-badges';

interface ProfileHeadProps {
  chat: Chat;
  cover?: ProfileCover;
  social?: Record<string, unknown>;
  isSelf: boolean;
  /** Whether nothing is known yet, not even the name. */
  isWaiting: boolean;
  isClosing: boolean;
  work: ProfileWork;
  onWork: (work: ProfileWork) => void;
  onOpenPicture?: () => void;
  onOpenChat?: (chat: Chat) => void;
  onClose: () => void;
}

/** The name and picture of the chat or person, with buttons to write and call. */
export function ProfileHead({ chat, cover, social, isWaiting, onOpenPicture, ...props }: ProfileHeadProps) {
  // Without a style to show, the cover keeps its place and gets the plain look instead.
  const background = coverStyle(cover);
  // Filtered once for two uses: the frame around the face changes when at least one badge is left,
  // and `BadgeRail` draws the same list. A chat without statuses gives an empty list.
  const badges = chat.statuses?.filter(isVisibleProfileStatus) ?? [];
  // Groups, channels, saved messages and the user's own profile get no quick actions.
  const canReach = isDirectChat(chat) && !chat.saved && !props.isSelf;
  // The avatar receives a copy of the chat with `online` off and a name that describes the press.
  // The headline below still reads the real name from the unchanged `chat`.
  return (
    <>
      <div className={cn(styles.cover, !background && styles.plain)}>
        <div className={styles.coverPicture} style={background} />
      </div>
      <div className={cn(styles.face, badges.length > 0 && styles.staff)}>
        {isWaiting ? (
          <Skeleton circle width={156} height={156} className={styles.waitingFace} />
        ) : (
          <div className={styles.picture}>
            <Avatar
              chat={{ ...chat, online: false, name: `Открыть фото профиля ${chat.name}` }}
              size={156}
              onClick={onOpenPicture}
            />
          </div>
        )}
        {!isWaiting && <BadgeRail isVerified={Boolean(chat.verified)} statuses={badges} />}
      </div>
      {isWaiting ? (
        <div className={styles.headline} role="status" aria-label="Загрузка профиля">
          <Skeleton width={180} height={22} />
          <Skeleton width={120} height={14} />
          <Skeleton width={96} height={13} />
        </div>
      ) : (
        <div className={styles.headline}>
          <div className={styles.who}>
            <h2>{chat.name}</h2>
            <Status chat={chat} />
          </div>
          <ContactLinks links={profileSocialLinks(social)} />
          <Tags chat={chat} />
          {canReach && <QuickActions {...props} chat={chat} />}
        </div>
      )}
    </>
  );
}

function Status({ chat }: { chat: Chat }) {
  const isTyping = useRealtimeStore(({ typingChatIds }) => typingChatIds.has(chat.id));
  // Both hooks run before the early return below, so their order stays the same when the status
  // appears or disappears.
  const status = profileStatus(useKnownPresence(chat), isTyping);
  if (!status) return null;
  // A status without an icon of its own is marked with a styled dot.
  return (
    <p className={styles.status}>
      {status.icon ? <TCIcon name={status.icon} size={14} /> : <span className={styles.live} />}
      <span>{status.text}</span>
    </p>
  );
}

function Tags({ chat }: { chat: Chat }) {
  const project = projectTag(chat);
  // Returns before the wrapper is drawn, so a chat with neither tag leaves no empty box in the
  // headline.
  if (chat.kind !== 'secret' && !project) return null;
  return (
    <div className={styles.tags}>
      {chat.kind === 'secret' && (
        <span className={cn(styles.tag, styles.green)}>
          <TCIcon name="lock" size={12} />
          Защищено
        </span>
      )}
      {project && <span className={styles.tag}>{project}</span>}
    </div>
  );
}
