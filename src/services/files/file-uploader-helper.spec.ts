import { FilePicker } from '@/platform/file-picker';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreError, CoreWSError } from '@/services/errors/errors';
import type { SiteUploadedFile } from '@/services/sites/protocol.contract';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { CoreFile } from './file';
import { CoreFileUploaderHelper } from './file-uploader-helper';

let accounts: TestAccounts;

beforeEach(() => {
  accounts = new TestAccounts();
  vi.spyOn(CoreFile, 'takeTemporarily').mockImplementation(({ name }) => ({
    name,
    fullPath: name,
  }));
});

it('Files that fit one by one, but not together, are refused before anything is sent', async () => {
  const tell = vi.spyOn(CoreDomUtils, 'showAlert').mockResolvedValue(undefined as never);
  const files = ['first', 'second', 'third'].map(
    (name, index) => new File(['x'.repeat([60, 50, 40][index])], `${name}.txt`),
  );

  const taken = await CoreFileUploaderHelper.takeFiles(files, { maxSize: 80, room: 100 });

  expect(taken.map(({ name }) => name)).toEqual(['first.txt', 'third.txt']);
  expect(tell.mock.calls[0][1]).toMatch(/second\.txt.*noroom/);
});

it.each([
  ['a virus', new CoreWSError({ message: 'It has a virus.' }), [1, 3], /2\.txt<.*It has a virus/],
  ['no connection', new Error('No connection.'), [1], /2\.txt, 3\.txt<.*No connection/],
])('Of several files, those arrive that can, and %s is told of the others', async (...row) => {
  const [, failure, expected, told] = row;
  await accounts.signIn('https://school.example');
  vi.spyOn(CoreLoadings, 'show').mockResolvedValue({ dismiss: async () => {} } as never);
  vi.spyOn(CoreFile, 'readFile').mockImplementation(async ({ name }) =>
    name === '0.txt' ? Promise.reject(new CoreError('Not here.')) : new File([], name),
  );
  vi.spyOn(CoreSites.getRequiredCurrentSite(), 'upload').mockImplementation(async (_, name) =>
    name === '2.txt' ? Promise.reject(failure) : ({ itemid: parseInt(name) } as SiteUploadedFile),
  );
  vi.spyOn(FilePicker, 'pick').mockImplementation(async () => {
    // They go where the choice began.
    await accounts.signIn('https://college.example');
    return ['0.txt', '1.txt', '2.txt', '3.txt'].map((name) => new File([], name));
  });
  const tell = vi.spyOn(CoreDomUtils, 'showAlert').mockResolvedValue(undefined as never);

  const taken: number[] = [];
  const take = async ({ itemid }: SiteUploadedFile) => taken.push(itemid);
  await CoreFileUploaderHelper.selectAndUploadFiles({ maxSize: -1 }, take);
  expect(taken).toEqual(expected);
  expect(tell.mock.calls[0][1]).toMatch(/0\.txt<.*Not here.*/);
  expect(tell.mock.calls[0][1]).toMatch(told);
});
