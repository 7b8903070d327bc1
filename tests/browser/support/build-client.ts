import { buildClientWhenChanged } from '../../../scripts/lib/client-build.ts';

/** Browser tests always use a build of the present source files. */
export default buildClientWhenChanged;
