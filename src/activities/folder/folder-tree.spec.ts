import type { CoreCourseModuleFile } from '@/services/course/course.contract';
import { toFolderTree } from './folder-tree';

it('sorts files into folders, and refuses what leads out of them', () => {
  const paths = ['/week 10/b.pdf', '/week 9/a.pdf', '/../secret.txt', '/a/../../x', '/top.txt'];
  const files = paths.map((path) => {
    const [, filepath, filename] = /^(.*\/)([^/]*)$/.exec(path)!;
    return { filepath, filename } as CoreCourseModuleFile;
  });

  const { folders, files: top } = toFolderTree(files);
  expect(folders.map(({ name, files: inside }) => [name, inside[0].filename])).toEqual([
    ['week 9', 'a.pdf'],
    ['week 10', 'b.pdf'],
  ]);
  expect(top.map(({ filename }) => filename)).toEqual(['top.txt']);
});
