/*
 * Switches the visibility of the user's public web page by changing one field of the stored
 * profile permissions. The switch position comes from the auth store, not from local state, and a
 * failure is shown beneath it.
 */
import { useMutation } from '@tanstack/react-query';
import { useToastIfLeft } from '../../ui/layers/refusals';
import { PROFILE_WEB_ORIGIN } from '../../config';
import { useAuthStore } from '../../core/stores/auth-store';
import { changeLatestUser } from '../../profile/change-own-user';
import { postProfileForm } from '../../profile/profile-service-api';
import { SwitchRow } from '../../ui/controls/Rows';
import { FailureLine } from '../FailureLine';

const FAILURE = 'Не удалось изменить видимость публичного профиля';
/**
 * The switch compares with this value alone, so a user with no stored permissions sees it on.
 */
const HIDDEN = 'none';
const OPEN = { mailing: 'all', message: 'all', time: 'all', visible: 'all' };

/** Turns the user's public page on the web on and off. */
export function PublicProfileSwitch() {
  const permissions = useAuthStore((state) => state.user?.profilePermissions);
  const toastIfLeft = useToastIfLeft();
  const change = useMutation({
    // Later spreads win: stored values replace the defaults, and `visible` is set last. Hiding
    // with { message: 'none' } stored sends mailing 'all', message 'none', time 'all' and visible
    // 'none'.
    mutationFn: (isVisible: boolean) =>
      changeLatestUser(
        (latest) => ({
          profilePermissions: { ...OPEN, ...latest.profilePermissions, visible: isVisible ? 'all' : HIDDEN },
        }),
        ({ profilePermissions }) => postProfileForm('/edit/permissions', profilePermissions),
      ),
    onError: (error) => toastIfLeft(FAILURE, error),
  });
  return (
    <>
      <SwitchRow
        icon="globe"
        tone="green"
        title="Видимость публичного профиля"
        note={`Доступ к вашей странице на ${new URL(PROFILE_WEB_ORIGIN).host}`}
        on={permissions?.visible !== HIDDEN}
        disabled={change.isPending}
        onChange={change.mutate}
      />
      {change.isError && <FailureLine>{FAILURE}</FailureLine>}
    </>
  );
}
