import type { AddonModScormDataModel12 } from './data-model';
import type { ScormPart, ScormRun } from './run';

afterEach(() => vi.restoreAllMocks());

it('goes where people want, also when the part before ends only then', async () => {
  const data: ScormRun = {
    scorm: { scormStandard: true, autocommit: false, auto: true },
    userData: {},
    mode: 'normal',
    canSaveTracks: true,
    part: { scoId: 1, launch: '1.html' },
  };
  const save = vi.fn(() => true);
  const tell = vi.fn();
  const packageHost = { data, save, tell, onmessage: (_: ScormPart) => {} };
  Object.assign(window, { packageHost });
  await import('./run');
  const { API } = window as unknown as { API: AddonModScormDataModel12 };
  API.LMSInitialize('');
  API.LMSSetValue('cmi.core.score.raw', 0);
  // Old parts ask whether it is "".
  expect(API.LMSGetValue('cmi.core.score.raw')).toBe('0');

  const removal = vi.spyOn(document.body, 'replaceChildren');
  removal.mockImplementation(() => void API.LMSFinish(''));
  packageHost.onmessage({ scoId: 3, launch: '3.html' });
  expect(save).toHaveBeenCalledWith(expect.objectContaining({ scoId: 1 }));
  expect(tell.mock.calls).toEqual([['saved']]);

  API.LMSInitialize('');
  API.LMSFinish('');
  expect(tell.mock.calls).toEqual([['saved'], ['next'], ['saved']]);
});
