import { dayjs } from '@/services/time/dayjs';
import type { AddonCalendarEventRecord } from '../calendar.contract';
import { AddonCalendarEventType } from '../event';
import {
  type AddonCalendarEventInput,
  findProblem,
  inputOfEvent,
  inputOfUnsent,
  makeEventForm,
  moveEnd,
  toSubmittedEvent,
} from './event-form';

const fill = (values: Partial<AddonCalendarEventInput>): AddonCalendarEventInput => {
  const form = makeEventForm(dayjs('2027-03-05T09:00').valueOf(), 0);
  form.patchValue({ name: 'Choir', eventtype: AddonCalendarEventType.USER, ...values });

  return form.getRawValue();
};

it.each<[Partial<AddonCalendarEventInput>, string | undefined]>([
  [{}, undefined],
  [{ name: '  ' }, 'addon.calendar.noname'],
  [{ eventtype: AddonCalendarEventType.GROUP }, 'core.selectacourse'],
  [{ eventtype: AddonCalendarEventType.GROUP, groupcourseid: 2 }, 'core.selectagroup'],
  [{ duration: 1 }, undefined],
  [
    { duration: 1, timedurationuntil: '2027-03-05T08:59' },
    'addon.calendar.invalidtimedurationuntil',
  ],
  [{ duration: 2, timedurationminutes: '0' }, 'addon.calendar.invalidtimedurationminutes'],
  [{ duration: 2, timedurationminutes: 1 }, undefined],
  [{ repeat: true, repeats: '' }, 'addon.calendar.invalidrepeats'],
])('finds out of %o whether something is wrong: %s', (values, problem) => {
  expect(findProblem(fill(values), false)).toBe(problem);
});

it('sends the name of an event back as people have typed it', () => {
  const event = { name: 'Arts &amp; crafts', eventtype: 'user', timestart: 1_800_000_000 };
  const input = fill(inputOfEvent(event as AddonCalendarEventRecord));

  expect(toSubmittedEvent(input).name).toBe('Arts & crafts');
});

it('doesn’t ask for the series again when one of its events is changed', () => {
  const event = { name: 'Choir', eventtype: 'user', timestart: 1_800_000_000, timeduration: 3600 };
  const input = fill({
    ...inputOfEvent(event as AddonCalendarEventRecord),
    repeat: true,
    repeats: '5',
    repeateditall: 0,
  });

  const submitted = toSubmittedEvent(input, 7);
  expect(submitted).toMatchObject({ repeat: false, repeatid: 7, repeateditall: 0 });
  expect(submitted).not.toHaveProperty('repeats');
  expect(submitted.timedurationuntil).toBe(1_800_003_600);
});

it('has an unsent group event keep its course', () => {
  const input = fill({
    eventtype: AddonCalendarEventType.GROUP,
    groupcourseid: 2,
    groupid: 21,
    repeat: true,
    repeats: 3,
  });
  const unsent = { ...toSubmittedEvent(input), id: -1, names: {} };

  expect(toSubmittedEvent(fill(inputOfUnsent(unsent)))).toEqual(toSubmittedEvent(input));
});

it.each([
  [
    'a whole day, over a change of the clocks',
    '2027-03-21T00:00',
    '2027-03-28T00:00',
    '2027-03-29',
  ],
  ['half a day, to the evening before', '2027-03-21T09:30', '2027-03-20T22:00', '2027-03-21T12:30'],
])('moves the end with the beginning: %s', (_, former, start, end) => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  expect(dayjs(moveEnd('2027-03-22T00:00', start, former)).valueOf()).toBe(dayjs(end).valueOf());
  vi.unstubAllEnvs();
});
