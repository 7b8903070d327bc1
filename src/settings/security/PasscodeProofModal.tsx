import { LockPanel } from '../../auth/lock/LockPanel';
import { PasscodeScreen } from './PasscodeScreen';
import security from './Security.module.css';

interface PasscodeProofModalProps {
  /** Why the passcode is needed: "чтобы …". */
  purpose: string;
  /** The user has forgotten the passcode and receives a code from the service. */
  isForgotten: boolean;
  /** Called when the user has entered the passcode. A code from the service removes the passcode by itself. */
  onProved: () => void;
  onClose: () => void;
}

/** Makes sure that only a user who can open the lock changes it. */
export function PasscodeProofModal({ purpose, isForgotten, onProved, onClose }: PasscodeProofModalProps) {
  return (
    <PasscodeScreen onClose={onClose}>
      <div className={security.proof}>
        <LockPanel proof={{ purpose, isForgotten, onProved }} />
      </div>
    </PasscodeScreen>
  );
}
