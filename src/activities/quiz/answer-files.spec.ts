import { CoreFileUploader } from '@/services/files/file-uploader';
import { uploadAnswerFiles } from './answer-files';

it('uploads the files of an answer once, however often the answer is saved', async () => {
  const uploading = vi
    .spyOn(CoreFileUploader, 'uploadOrReuploadFiles')
    .mockResolvedValueOnce(1)
    .mockResolvedValueOnce(2);
  const save = (...pictures: string[]) =>
    uploadAnswerFiles(
      'site',
      'q1:1_attachments',
      // Each save copies them.
      pictures.map((from) => ({ name: 'crab.jpg', fullPath: crypto.randomUUID(), from })),
    );

  expect(await save('tmp/1')).toBe(1);
  expect(await save('tmp/1')).toBe(1);
  expect(await save('tmp/1', 'tmp/2')).toBe(2);
  expect(uploading).toHaveBeenCalledTimes(2);
});
