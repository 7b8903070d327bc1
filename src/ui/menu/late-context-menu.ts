import { lateDialog } from '../layers/late';

/** For what the app shows first: nobody needs its menus before they can see it. */
export const LateContextMenu = lateDialog(() => import('./ContextMenu').then((module) => module.ContextMenu));
