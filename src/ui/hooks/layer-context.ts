import { createContext } from 'react';
import type { OverlayLayer } from '../../platform/back-handlers';

/** The layer that something is drawn in. Its dialogs, menus and steps for "back" belong to the same one. */
export const LayerContext = createContext<OverlayLayer | undefined>(undefined);
