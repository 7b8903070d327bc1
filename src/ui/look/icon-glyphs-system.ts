/*
 * Maps the names of system and general menu icons to their drawings, mostly taken from lucide and
 * one drawn here from raw shapes.
 */
import {
  Ban,
  Briefcase,
  Brush,
  ChevronDown,
  CircleHelp,
  Gift,
  GripVertical,
  HardDrive,
  History,
  type IconNode,
  Infinity as InfinitySign,
  Info,
  KeyRound,
  Minus,
  MonitorSmartphone,
  Shield,
  Siren,
  Timer,
  X,
  Zap,
} from 'lucide';

/**
 * `satisfies` checks every drawing but keeps the exact names in the type. `MORE_GLYPHS` spreads
 * this table first, so an equal name in a later table wins.
 */
export const SYSTEM_GLYPHS = {
  'chev-down': ChevronDown,
  'close-sq': X,
  minus: Minus,
  windows: [
    ['rect', { x: 8, y: 9, width: 13, height: 11, rx: 2 }],
    ['path', { d: 'M8 13h13' }],
    ['path', { d: 'M5 15a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2h9a2 2 0 0 1 2 2' }],
  ],

  /** The handle for moving a row. */
  grip: GripVertical,
  brush: Brush,

  info: Info,
  help: CircleHelp,
  emergency: Siren,

  'shield-ok': Shield,
  key: KeyRound,
  block: Ban,

  devices: MonitorSmartphone,
  storage: HardDrive,
  briefcase: Briefcase,
  zap: Zap,

  gift: Gift,
  timer: Timer,
  history: History,
  infinite: InfinitySign,
} satisfies Record<string, IconNode>;
