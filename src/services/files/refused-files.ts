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
    const paragraph = document.createElement('p');
    const names = document.createElement('strong');
    names.textContent = refused.map(({ name }) => name).join(', ');
    const text = reason ?? Translate.instant('core.fileuploader.errorselectingfile');
    paragraph.append(names, document.createElement('br'), text);

    return paragraph.outerHTML;
  });
  await CoreDomUtils.showAlert(Translate.instant('core.fileuploader.notadded'), reasons.join(''));
}
