import { removeContact } from '@/messaging/messages/discussion/member-actions';
import type { AddonMessagesMember } from '@/messaging/messages/messages.contract';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreCanceledError } from '@/services/errors/errors';
import { CoreFileHelper, type CoreSiteFile } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
import { CoreUtils } from '@/services/util/utils';
import { deleteFiles } from '@/settings/private-files/deletion';
import type { AddonPrivateFilesEntry } from '@/settings/private-files/private-files.contract';
import { CoreCommentsViewerPage } from '@/social/comments/viewer/viewer-page';

const name = 'Ani & <table>';
const commentsPage = { writing: { waiting: () => undefined } } as unknown as CoreCommentsViewerPage;
const deleteComment = CoreCommentsViewerPage.prototype['deleteComment'].bind(commentsPage);

it.each([
  ['a comment goes', () => deleteComment({ fullname: name, timecreated: 1 } as never)],
  ['a contact goes', () => removeContact({ fullname: name } as AddonMessagesMember, 'mine')],
  [
    'a file goes',
    () => deleteFiles([{ filename: name } as AddonPrivateFilesEntry], 'mine', vi.fn()),
  ],
  [
    'a file of an unknown kind opens',
    () =>
      CoreUtils.ignoreErrors(
        CoreFileHelper.showConfirmOpenUnsupportedFile(false, { filename: name } as CoreSiteFile),
      ),
  ],
])('asks before %s, with the name as it was typed', async (_, remove) => {
  const ask = vi.spyOn(CoreDomUtils, 'showConfirm').mockRejectedValue(new CoreCanceledError());
  vi.spyOn(Translate, 'instant').mockImplementation((key, params) => JSON.stringify(params ?? key));
  await remove();
  const question = new DOMParser().parseFromString(ask.mock.lastCall![0], 'text/html');
  expect(question.body.textContent).toContain(name);
});
