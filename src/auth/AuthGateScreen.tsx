import { Btn } from '../ui/Btn';
import { redirectToSso } from './auth-api';
import { GateFrame } from './GateFrame';

/** What somebody sees who is not signed in. */
export function AuthGateScreen() {
  return (
    <GateFrame>
      <p>Нужно войти в аккаунт, чтобы продолжить</p>
      <Btn onClick={() => void redirectToSso()}>Войти</Btn>
    </GateFrame>
  );
}
