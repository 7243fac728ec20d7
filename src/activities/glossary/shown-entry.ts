import type { CoreFormFile } from '@/services/files/file-helper';
import type { CoreShownItem } from '@/services/sync/shown-items';
import type { AddonModGlossaryEntry } from './glossary.contract';

/** An entry as somebody sees it: as the site has it, with what waits on this device. */
export type AddonModGlossaryShownEntry = CoreShownItem<
  Omit<AddonModGlossaryEntry, 'attachments'> & { attachments: CoreFormFile[] }
>;
