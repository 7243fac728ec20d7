import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreFile } from './file';
import { CoreFileUploaderHelper } from './file-uploader-helper';

it('Files that fit one by one, but not together, are refused before anything is sent', async () => {
  vi.spyOn(CoreFile, 'takeTemporarily').mockImplementation(({ name }) => ({
    name,
    fullPath: name,
  }));
  const tell = vi.spyOn(CoreDomUtils, 'showAlert').mockResolvedValue(undefined as never);
  const files = ['first', 'second', 'third'].map(
    (name, index) => new File(['x'.repeat([60, 50, 40][index])], `${name}.txt`),
  );

  const taken = await CoreFileUploaderHelper.takeFiles(files, { maxSize: 80, room: 100 });

  expect(taken.map(({ name }) => name)).toEqual(['first.txt', 'third.txt']);
  expect(tell.mock.calls[0][1]).toMatch(/second\.txt.*noroom/);
});
