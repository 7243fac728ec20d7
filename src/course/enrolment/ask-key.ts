import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import type { CorePasswordModalResult } from '@/ui/password/password-modal';

/** What the question says, by the keys of its texts. */
interface Question {
  title: string;
  placeholder: string;
  submit: string;
}

/** Asks for the key of a course until `use` accepts it. Answers whether it did, or false when the person gives up. */
export async function askKey(
  question: Question,
  use: (key: string) => Promise<void>,
): Promise<boolean> {
  const { CorePasswordModalComponent } = await import('@/ui/password/password-modal');
  const validator = async (password: string): Promise<CorePasswordModalResult> => {
    try {
      await use(password);
      return { password, validated: true };
    } catch (error) {
      return { password, validated: false, error: CoreDomUtils.getErrorMessage(error) };
    }
  };
  const result = await CoreModals.openModal<CorePasswordModalResult>({
    component: CorePasswordModalComponent,
    componentProps: { ...question, validator },
  });

  return !!result?.validated;
}
