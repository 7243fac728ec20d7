import { isFileName, toFileName } from './file-paths';

it.each(['', ' ', '.', '..', ' .. ', 'a/b', 'a\\b', '/', 'a\0b'])(
  'no file can be called %j, and gets a name that it can have',
  (name) => {
    expect(isFileName(name)).toBe(false);
    expect(isFileName(toFileName(name))).toBe(true);
  },
);

it.each(['notes.txt', '.profile', 'a..b', 'Catatan – é 文.pdf'])('%j stays as it is', (name) => {
  expect(isFileName(name)).toBe(true);
  expect(toFileName(name)).toBe(name);
});
