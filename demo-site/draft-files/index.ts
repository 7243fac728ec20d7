/*
 * Gives out new draft areas and deletes files from them by name, on behalf of the person who
 * calls.
 */
import { deleteDrafts, newDraftArea } from '../core/drafts.ts';
import { feature } from '../feature.ts';

export default feature({
  name: 'draft-files',
  seed: () => ({}),

  functions: {
    core_files_get_unused_draft_itemid: (_, { site }) => ({ itemid: newDraftArea(site) }),

    core_files_delete_draft_files: ({ draftitemid, files }, { site, user }) => {
      const names = files.map(({ filename }) => filename);
      deleteDrafts(site, user, draftitemid, names);
      return { status: true };
    },
  },
});
