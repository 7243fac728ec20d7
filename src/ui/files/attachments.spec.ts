import { TestBed } from '@angular/core/testing';

import { PrivateFiles } from '@/platform/private-files';
import { CoreCourses } from '@/services/course/courses';
import { CoreDomUtils, CoreDomUtilsProvider } from '@/services/dialogs/dom-utils';
import { CoreFile } from '@/services/files/file';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { CoreFileUploaderHelper } from '@/services/files/file-uploader-helper';
import type { CoreLocalFile } from '@/services/util/utils';
import { TestAccounts } from '@/testing/accounts';
import { CoreAttachmentsComponent } from './attachments';

const KILOBYTE = 1024;

async function show(inputs: Record<string, unknown>, usermaxuploadfilesize?: number) {
  await new TestAccounts().signIn('https://school.example', { usermaxuploadfilesize });
  vi.spyOn(CoreCourses, 'getCourseByField').mockImplementation(async (_, id) => {
    if (id !== 7) {
      throw new Error('The course can not be read');
    }
    return { id, maxbytes: 3 * KILOBYTE } as never;
  });
  const fixture = TestBed.createComponent(CoreAttachmentsComponent);
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  fixture.detectChanges();
  await fixture.whenStable();
  fixture.detectChanges();
  const element: HTMLElement = fixture.nativeElement;

  return { element, addButton: element.querySelector<HTMLElement>('.heading ion-button') };
}

it.each<[Record<string, unknown>, number | undefined, number]>([
  [{ maxSize: '5' }, 2 * KILOBYTE, 5],
  [{ maxSize: -1 }, 2 * KILOBYTE, -1],
  [{ maxSize: 0 }, 2 * KILOBYTE, 2 * KILOBYTE],
  [{ maxSize: 0, courseId: 7 }, 2 * KILOBYTE, 3 * KILOBYTE],
  [{ maxSize: 0, courseId: 8 }, 2 * KILOBYTE, 2 * KILOBYTE],
  [{ maxSize: 0 }, undefined, 0],
  [{}, 2 * KILOBYTE, NaN],
])('with %j, and %s bytes on the site, files may have %s', async (inputs, siteLimit, expected) => {
  const file = { name: 'a.txt', fullPath: 'tmp/1/a.txt' };
  const files: unknown[] = [];
  const { addButton } = await show({ ...inputs, files, allowOffline: true }, siteLimit);
  const select = vi.spyOn(CoreFileUploaderHelper, 'selectFiles').mockResolvedValue([file]);

  addButton!.click();
  await vi.waitFor(() => expect(files).toEqual([file]));
  expect(select.mock.calls[0][0].maxSize).toBe(expected);
});

it.each([
  [undefined, true],
  [-1, true],
  [0, false],
  [1, false],
  [2, true],
])('with one file of %s, another can be added: %s', async (maxSubmissions, canAdd) => {
  const files = [{ name: 'a.txt', fullPath: 'tmp/1/a.txt' }];
  const { addButton } = await show({ maxSize: -1, maxSubmissions, files });

  expect(!!addButton).toBe(canAdd);
});

describe('while the device reads files', () => {
  /** Ends what is written into files of this name. */
  const reading = new Map<string, PromiseWithResolvers<void>>();
  const files: CoreLocalFile[] = [];

  async function drop(names: string[], taken = names): Promise<HTMLElement> {
    const folder = {
      getDirectoryHandle: async () => folder,
      removeEntry: async () => undefined,
      getFileHandle: async (name: string) => ({
        getFile: async () => new File(['film'], name),
        createWritable: async () => ({
          write: () => reading.get(name)!.promise,
          close: async () => undefined,
        }),
      }),
    } as unknown as FileSystemDirectoryHandle;
    names.forEach((name) => reading.set(name, Promise.withResolvers()));
    const { element } = await show({ maxSize: -1, maxSubmissions: 2, files, allowOffline: true });
    vi.spyOn(PrivateFiles, 'getRoot').mockResolvedValue(folder);
    const event = Object.assign(new Event('drop', { cancelable: true }), {
      dataTransfer: { types: ['Files'], files: names.map((name) => new File(['film'], name)) },
    });
    element.dispatchEvent(event);
    await vi.waitFor(() => expect(files.map(({ name }) => name)).toEqual(taken));

    return element;
  }

  beforeEach(() => files.splice(0));

  it('the form has them all, and waits for them', async () => {
    await drop(['one.mp4', 'two.mp4']);
    const isRead = vi.fn();
    const waiting = CoreFileUploader.waitForFiles(files).then(isRead);
    reading.get('one.mp4')!.resolve();
    await CoreFile.readFile(files[0]);
    expect(isRead).not.toHaveBeenCalled();

    reading.get('two.mp4')!.resolve();
    await waiting;
  });

  it('only as many as fit are added, and the others are named with the reason', async () => {
    const tell = vi
      .spyOn(CoreDomUtilsProvider.prototype, 'showAlert')
      .mockResolvedValue({} as never);
    await drop(['one.mp4', 'two.mp4', '<b>.mp4', 'four.mp4'], ['one.mp4', 'two.mp4']);
    expect(tell).toHaveBeenCalledExactlyOnceWith(
      expect.anything(),
      expect.stringContaining('<strong>&lt;b&gt;.mp4, four.mp4</strong>'),
    );
  });

  it('one that can’t be read is told, and leaves the form', async () => {
    await drop(['good.mp4', 'broken.mp4']);
    const tell = vi.spyOn(CoreDomUtils, 'showErrorModalDefault').mockResolvedValue(undefined);
    const waiting = CoreFileUploader.waitForFiles(files);
    reading.get('broken.mp4')!.reject(new DOMException('', 'NotReadableError'));
    await expect(waiting).rejects.toThrow();
    await vi.waitFor(() => expect(tell).toHaveBeenCalledTimes(1));
    expect(files.map(({ name }) => name)).toEqual(['good.mp4']);
  });
});
