import { readdirSync } from 'node:fs';

import * as core from './start';
import * as zelmar from './zelmar/start';

describe('Start functions', () => {
  it.each([
    ['src/app/start', core],
    ['src/app/zelmar/start', zelmar],
  ])('come from every file of %s', (folder, { getInitializerProviders }) => {
    const files = readdirSync(folder).filter((file) => !/^index\.|\.spec\./.test(file));

    expect(getInitializerProviders()).toHaveLength(files.length);
  });
});
