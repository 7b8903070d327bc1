import { createContext } from 'react';
import type { OverlayLayer } from '../../platform/browser/back-handlers';

/** The layer that contains the component. Its dialogs, menus and handlers for "back" use the same layer. */
export const LayerContext = createContext<OverlayLayer | undefined>(undefined);
