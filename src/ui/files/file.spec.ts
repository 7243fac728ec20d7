import { TestBed } from '@angular/core/testing';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreFileHelper } from '@/services/files/file-helper';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreUtils } from '@/services/util/utils';
import { TestAccounts } from '@/testing/accounts';
import { CoreFileComponent } from './file';

it.each([
  ['opens', 'still look at its page', true],
  ['stays closed', 'have gone elsewhere', false],
])('a file that comes late %s when people %s', async (_, __, isInSight) => {
  const accounts = new TestAccounts();
  const look = vi.fn(async () => isInSight);
  Object.assign(accounts.navigator, { isInSight: look });
  await accounts.signIn('https://school.example');
  vi.spyOn(CoreDomUtils, 'confirmDownloadSize').mockResolvedValue(undefined);
  vi.spyOn(CoreFileHelper, 'isOpenableInApp').mockReturnValue(true);
  vi.spyOn(CoreFilepool, 'isFileDownloadable').mockResolvedValue(true);
  vi.spyOn(CoreFilepool, 'getFileStateByUrl').mockResolvedValue(
    DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED,
  );
  const download = vi.spyOn(CoreFilepool, 'addToQueueByUrl').mockResolvedValue(undefined);
  vi.spyOn(CoreFilepool, 'getInternalUrlByUrl').mockResolvedValue('files/a.pdf');
  const open = vi.spyOn(CoreUtils, 'openFile').mockResolvedValue(undefined);
  const fixture = TestBed.createComponent(CoreFileComponent);
  fixture.componentRef.setInput('file', {
    filename: 'a.pdf',
    fileurl: 'https://school.example/webservice/pluginfile.php/1/a.pdf',
    filesize: 9,
  });
  fixture.detectChanges();

  await fixture.componentInstance.openFile();

  // By its size, something else in its place is recognised.
  expect(download.mock.lastCall?.[4]).toMatchObject({ filesize: 9 });
  expect(look).toHaveBeenCalledWith(fixture.nativeElement);
  expect(open).toHaveBeenCalledTimes(isInSight ? 1 : 0);
});
