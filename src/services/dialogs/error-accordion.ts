import { Translate } from '@/services/lang/translate';
import { CoreSanitizer } from '@/services/text/sanitizer';

/** Error details for people who help, folded until somebody wants them. */
export const CoreErrorAccordion = {
  /** Fills the container. The details may hold markup. */
  render(container: HTMLElement, code: string | undefined, details: string): void {
    const accordion = document.createElement('details');
    const summary = document.createElement('summary');
    summary.textContent = Translate.instant('core.errordetails');
    const text = document.createElement('div');
    text.innerHTML = CoreSanitizer.sanitize(details);
    accordion.append(summary, text);
    if (code) {
      const codeElement = document.createElement('code');
      codeElement.textContent = code;
      text.before(codeElement);
    }

    container.replaceChildren(accordion);
  },
};
