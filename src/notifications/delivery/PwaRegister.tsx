import { useEffect } from 'react';
import { registerWorkerAfterLoad } from './worker-registration';

/** Installs the push worker, whichever page is opened first. */
export function PwaRegister() {
  useEffect(registerWorkerAfterLoad, []);
  return null;
}
