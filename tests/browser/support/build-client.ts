import { buildClientWhenChanged } from '../../../scripts/lib/client-build.ts';

/** Browser tests always run on what the sources are now. */
export default buildClientWhenChanged;
