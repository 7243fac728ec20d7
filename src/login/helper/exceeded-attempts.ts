import { Translate } from '@/services/lang/translate';

/** What to do after several wrong passwords, as markup. It may hold one link, which leads to a new password. */
export function makeExceededAttemptsText(
  canContactSupport: boolean,
  canRecoverPassword: boolean,
): string | undefined {
  if (!canRecoverPassword) {
    return canContactSupport
      ? Translate.instant('core.login.exceededloginattemptswithoutpassword')
      : undefined;
  }

  const text = Translate.instant('core.login.exceededloginattemptsrecoverpassword');
  const recoverPassword = `<a href="#" role="button" style="color: inherit">${text}</a>`;

  return canContactSupport
    ? Translate.instant('core.login.exceededloginattempts', { recoverPassword })
    : Translate.instant('core.login.exceededloginattemptswithoutsupport', { recoverPassword });
}
