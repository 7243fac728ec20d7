import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { Translate } from '@/services/lang/translate';

export interface RefusedFile {
  name: string;
  error: unknown;
}

/** Says which files weren't added, and why: each reason once. */
export async function tellRefused(files: RefusedFile[]): Promise<void> {
  const byReason = Map.groupBy(files, ({ error }) =>
    CoreErrorHelper.getErrorMessageFromError(error),
  );
  const reasons = [...byReason].map(([reason, refused]) => {
    const item = document.createElement('li');
    const names = document.createElement('strong');
    names.textContent = refused.map(({ name }) => name).join(', ');
    item.append(names, ' ', reason ?? Translate.instant('core.fileuploader.errorselectingfile'));

    return item.outerHTML;
  });
  const title = Translate.instant('core.fileuploader.notadded');
  await CoreDomUtils.showAlert(title, `<ul>${reasons.join('')}</ul>`);
}
