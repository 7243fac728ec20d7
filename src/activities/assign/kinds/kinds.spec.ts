import type { AddonModAssignPlugin } from '../assign.contract';
import { AddonModAssignSubmissionDelegate, describeFields, isEmpty } from './kinds';

describe('a kind with data of its own', () => {
  const blank = { plant: '', weeks: [null, null], isSure: false };
  const given = { plant: '<b>Bean</b>', weeks: [0, null], isSure: false };
  const plugins: AddonModAssignPlugin[] = [{ type: 'heights', name: 'Heights', data: blank }];

  it('is sent, shown while it waits and read again, also when its plug-in is gone', () => {
    const delegate = AddonModAssignSubmissionDelegate;
    const contents = { heights: { text: null, files: [], data: given } };
    const { plugindata } = delegate.toData(plugins, contents);

    expect(plugindata).toEqual({ heights_data: given });
    expect(delegate.getUnsentContents(plugins, plugindata)).toEqual(contents);
    expect(describeFields(plugindata)).toBe('<p>plant: &lt;b>Bean&lt;/b></p><p>weeks: 0</p>');
    expect(isEmpty(contents)).toBe(false);
    expect(isEmpty(delegate.getContents(plugins))).toBe(true);
  });
});
