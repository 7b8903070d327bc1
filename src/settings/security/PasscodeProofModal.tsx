import { LockPanel } from '../../auth/lock/LockPanel';
import { PasscodeScreen } from './PasscodeScreen';
import security from './Security.module.css';

interface PasscodeProofModalProps {
  /** What the passcode is wanted for: "чтобы …". */
  purpose: string;
  /** The user does not know it any more, and is sent a code at once. */
  isForgotten: boolean;
  /** A code from the service takes the passcode off by itself; this is for those who know it. */
  onProved: () => void;
  onClose: () => void;
}

/** Makes sure that whoever changes the lock may open it. */
export function PasscodeProofModal({ purpose, isForgotten, onProved, onClose }: PasscodeProofModalProps) {
  return (
    <PasscodeScreen onClose={onClose}>
      <div className={security.proof}>
        <LockPanel proof={{ purpose, isForgotten, onProved }} />
      </div>
    </PasscodeScreen>
  );
}
