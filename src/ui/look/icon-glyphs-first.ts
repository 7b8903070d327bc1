import {
  Archive,
  ArrowLeft,
  Bell,
  BellOff,
  Bookmark,
  Calendar,
  Camera,
  Check,
  ChevronDown,
  ChevronLeft,
  ChevronRight,
  ChevronUp,
  CircleAlert,
  Clock,
  Ellipsis,
  Eye,
  EyeOff,
  FileText,
  Folder,
  Globe,
  type IconNode,
  Lock,
  Menu,
  Pin,
  Plus,
  Power,
  QrCode,
  RefreshCw,
  Search,
  Settings,
  Shield,
  SquarePen,
  Star,
  StickyNote,
  Trash,
  User,
  Users,
  X,
} from 'lucide';

const GRID_STEPS = [5.5, 12, 18.5];

/** A speech bubble with a square corner at the lower left, like an incoming message. */
const BUBBLE = 'M7.5 4h9A4.5 4.5 0 0 1 21 8.5v6.5a4.5 4.5 0 0 1-4.5 4.5H4a1 1 0 0 1-1-1V8.5A4.5 4.5 0 0 1 7.5 4z';

/** The speech bubble of the app's logo, with its tail in the middle. */
const MARK =
  'M8 3.5h8a4.5 4.5 0 0 1 4.5 4.5v6a4.5 4.5 0 0 1-4.5 4.5h-1.6l-1.7 2.3a.9.9 0 0 1-1.4 0l-1.7-2.3H8A4.5 4.5 0 0 1 3.5 14V8A4.5 4.5 0 0 1 8 3.5z';

/** The outline of the badge for verified accounts. */
const SEAL =
  'M12 1.8l2.6 2 3.3-.2 1 3.1 2.7 1.9-1.1 3.1 1.1 3.1-2.7 1.9-1 3.1-3.3-.2-2.6 2-2.6-2-3.3.2-1-3.1L2.4 14.8l1.1-3.1L2.4 8.6l2.7-1.9 1-3.1 3.3.2z';

/** The icons of the chat list and the navigation. All others load later. */
export const FIRST_GLYPHS = {
  back: ArrowLeft,
  'chev-l': ChevronLeft,
  'chev-r': ChevronRight,
  'chev-u': ChevronUp,
  'chev-d': ChevronDown,
  close: X,
  plus: Plus,
  menu: Menu,
  grid: GRID_STEPS.flatMap((cy) =>
    GRID_STEPS.map((cx) => ['circle', { cx, cy, r: 1.9, fill: 'currentColor', stroke: 'none' }]),
  ),
  search: Search,
  edit: SquarePen,
  trash: Trash,
  refresh: RefreshCw,
  settings: Settings,
  power: Power,
  qr: QrCode,
  eye: Eye,
  'eye-off': EyeOff,
  bell: Bell,
  warn: CircleAlert,
  lock: Lock,
  shield: Shield,
  folder: Folder,
  archive: Archive,
  bookmark: Bookmark,
  star: Star,
  calendar: Calendar,
  chat: [
    ['path', { d: MARK }],
    ['path', { d: 'M8.2 11h.01M12 11h.01M15.8 11h.01', strokeWidth: 2.4 }],
  ],
  chats: [['path', { d: BUBBLE }]],
  'check-sq': [
    ['path', { d: BUBBLE }],
    ['path', { d: 'm8.3 11.9 2.6 2.6 4.8-5.1' }],
  ],
  pin: Pin,
  note: StickyNote,
  more: Ellipsis,
  sent: Check,
  check: Check,
  'check-single': Check,
  delivered: [['path', { d: 'M2 12.8l4.3 4.3L15.6 7.4M12 16.6l.7.6L22 7.4' }]],
  clock: Clock,
  mute: BellOff,
  user: User,
  users: Users,
  globe: Globe,
  /** The tick is transparent and shows the background. */
  verified: [
    ['path', { d: SEAL, fill: 'currentColor', stroke: 'none' }],
    ['path', { d: 'M8.3 12.1l2.5 2.5 4.9-5.1', stroke: 'var(--color-bg-surface)', strokeWidth: 2.2 }],
  ],
  'camera-plus': Camera,
  doc: FileText,
} satisfies Record<string, IconNode>;
