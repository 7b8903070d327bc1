import { useEffect } from 'react';
import { registerWorkerAfterLoad } from './worker-registration';

/** Lets every page have the push worker. */
export function PwaRegister() {
  useEffect(registerWorkerAfterLoad, []);
  return null;
}
