import { CoreDom } from '@/services/util/dom';

/** Whoever sends a form in which something is missing or wrong sees the first such field, in every form. */
export function leadToFaults(): void {
  const lead = ({ target }: Event) => void CoreDom.scrollToInputError(target as HTMLFormElement);
  // Forms keep the event from going further.
  document.addEventListener('submit', lead, true);
}
