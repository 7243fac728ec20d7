import { type EnvironmentProviders, provideAppInitializer } from '@angular/core';

import { CorePluginFileDelegate } from './plugin-file-delegate';

/** Files whose address changes with each revision, though they stay the same files. */
export interface CoreFileRevisions {
  /** As in "AddonModPagePluginFileHandler". */
  name: string;
  /** Whose files they are, as in "mod_page". */
  component: string;
  /** The area of the files, as in "content". In their addresses, the revision follows it. */
  area: string;
}

/** Has all revisions of a file count as one, so that downloads find it again. */
export function provideFileRevisions({
  name,
  component,
  area,
}: CoreFileRevisions): EnvironmentProviders {
  return provideAppInitializer(() =>
    CorePluginFileDelegate.registerHandler({
      name,
      component,
      isEnabled: async () => true,
      getComponentRevisionRegExp: ([, , fileArea]) =>
        fileArea === area ? new RegExp(`/${component}/${area}/([0-9]+)/`) : undefined,
      getComponentRevisionReplace: () => `/${component}/${area}/0/`,
    }),
  );
}
