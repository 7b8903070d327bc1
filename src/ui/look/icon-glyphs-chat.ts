import {
  AtSign,
  BellOff,
  Check,
  Clock,
  Copy,
  CornerUpLeft,
  CornerUpRight,
  Ellipsis,
  FaceSlightlySmiling,
  Globe,
  Heart,
  BookHeart,
  type IconNode,
  IdCard,
  Keyboard,
  Link,
  MapPin,
  Paperclip,
  Phone,
  Pin,
  Send,
  Sticker,
  StickyNote,
  User,
  UserCheck,
  UserPlus,
  Users,
  UserX,
} from 'lucide';

/** A speech bubble whose lower left corner is square: the shape of an incoming message. */
const BUBBLE = 'M7.5 4h9A4.5 4.5 0 0 1 21 8.5v6.5a4.5 4.5 0 0 1-4.5 4.5H4a1 1 0 0 1-1-1V8.5A4.5 4.5 0 0 1 7.5 4z';

/** The bubble of the app's own mark, with its tail in the middle. */
const MARK =
  'M8 3.5h8a4.5 4.5 0 0 1 4.5 4.5v6a4.5 4.5 0 0 1-4.5 4.5h-1.6l-1.7 2.3a.9.9 0 0 1-1.4 0l-1.7-2.3H8A4.5 4.5 0 0 1 3.5 14V8A4.5 4.5 0 0 1 8 3.5z';

/** The outline of a seal, as verified accounts carry it. */
const SEAL =
  'M12 1.8l2.6 2 3.3-.2 1 3.1 2.7 1.9-1.1 3.1 1.1 3.1-2.7 1.9-1 3.1-3.3-.2-2.6 2-2.6-2-3.3.2-1-3.1L2.4 14.8l1.1-3.1L2.4 8.6l2.7-1.9 1-3.1 3.3.2z';

export const CHAT_GLYPHS = {
  chat: [
    ['path', { d: MARK }],
    ['path', { d: 'M8.2 11h.01M12 11h.01M15.8 11h.01', strokeWidth: 2.4 }],
  ],
  chats: [['path', { d: BUBBLE }]],
  'check-sq': [
    ['path', { d: BUBBLE }],
    ['path', { d: 'm8.3 11.9 2.6 2.6 4.8-5.1' }],
  ],
  reply: CornerUpLeft,
  share: CornerUpRight,
  copy: Copy,
  send: Send,
  attach: Paperclip,
  emoji: FaceSlightlySmiling,
  keyboard: Keyboard,
  sticker: Sticker,
  pin: Pin,
  link: Link,
  note: StickyNote,
  more: Ellipsis,
  typing: Ellipsis,

  sent: Check,
  check: Check,
  'check-single': Check,
  delivered: [['path', { d: 'M2 12.8l4.3 4.3L15.6 7.4M12 16.6l.7.6L22 7.4' }]],
  clock: Clock,
  mute: BellOff,

  user: User,
  users: Users,
  'user-add': UserPlus,
  'user-follow': UserCheck,
  'user-unfollow': UserX,
  'id-card': IdCard,
  at: AtSign,
  phone: Phone,
  globe: Globe,
  map: MapPin,
  streetView: [
    ['circle', { cx: 12, cy: 4, r: 2 }],
    ['path', { d: 'M9 9.5a1 1 0 0 1 1-1h4a1 1 0 0 1 1 1V13l-1.5 1-.5 4h-2l-.5-4L9 13z' }],
    ['path', { d: 'M7.5 16.3C4.8 16.9 3 17.9 3 19c0 1.7 4 3 9 3s9-1.3 9-3c0-1.1-1.8-2.1-4.5-2.7' }],
  ],
  heart: Heart,
  'heart-solid': Heart.map(([tag, attributes]) => [tag, { ...attributes, fill: 'currentColor' }]),
  'book-heart': BookHeart,
  /** The tick shows the surface that the seal lies on. */
  verified: [
    ['path', { d: SEAL, fill: 'currentColor', stroke: 'none' }],
    ['path', { d: 'M8.3 12.1l2.5 2.5 4.9-5.1', stroke: 'var(--color-bg-surface)', strokeWidth: 2.2 }],
  ],
} satisfies Record<string, IconNode>;
