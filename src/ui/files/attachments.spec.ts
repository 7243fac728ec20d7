import { TestBed } from '@angular/core/testing';

import { CoreCourses } from '@/services/course/courses';
import { CoreFileUploaderHelper } from '@/services/files/file-uploader-helper';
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
  const selectFile = vi.spyOn(CoreFileUploaderHelper, 'selectFile').mockResolvedValue(file);

  addButton!.click();
  await vi.waitFor(() => expect(files).toEqual([file]));
  expect(selectFile.mock.calls[0][0]).toBe(expected);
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
