import { CoreOfflineSend } from '@/services/sync/offline-send';
import { SCORM_ATTEMPT, type UnsentAttempt } from './attempt-work';
import { AddonModScorm } from './scorm-service';

it.each([
  ['nothing waits any more', 2, 1],
  ['more has come meanwhile', 3, 0],
])('reads back what was sent once: %s', async (_, time, expected) => {
  const attempt = (...times: number[]) =>
    ({
      cmId: 1,
      key: 'a',
      tracks: times.map((at) => ({ scoid: 1, element: 'cmi.comments', value: '', time: at })),
    }) as UnsentAttempt;
  const entry = { data: attempt(1, time) } as never;
  vi.spyOn(CoreOfflineSend, 'getEntry').mockResolvedValue(entry);
  const reads = [
    vi.spyOn(AddonModScorm, 'getScorm').mockResolvedValue(undefined as never),
    vi.spyOn(AddonModScorm, 'getScormUserData').mockResolvedValue([]),
  ];
  const write = vi.fn().mockResolvedValue({ num: 1 });
  const sent = { site: { id: 'site' }, data: attempt(1, 2), write };

  expect(await SCORM_ATTEMPT.send(sent as never)).toEqual({ num: 1 });
  for (const read of reads) {
    expect(read).toHaveBeenCalledTimes(expected);
    read.mockRestore();
  }
});
