import assert from 'node:assert/strict';
import { test } from 'node:test';

import { loadFeatures } from './core/features.ts';
import { ago, day, minute } from './core/school-time.ts';
import { profiles } from './core/settings.ts';
import { DemoSite } from './core/site.ts';

// Its clocks are put forward in the night to 28 March 2027.
process.env.TZ = 'Europe/Berlin';

const starts = [
  '2026-12-31T23:59:30',
  '2027-01-01T00:00:00',
  '2027-02-28T06:59:00',
  '2027-03-28T07:01:00',
  '2027-03-29T13:00:00',
  '2027-07-01T21:00:00',
];

/** What a time has to be, by where it stands in the site's memory. All others are times at which people did something. */
const kinds = {
  // The site's own start, a meeting that runs, and what people plan for themselves.
  any: /\.(began|startedat)$|^calendar\.(?!due|close|open)/,
  end: /due|close|cutoff|extensions|(submission|assessment)end/,
  opening: /\.(time)?opens?(\.timestart)?$/,
};

for (const start of starts) {
  test(`A site that starts at ${start} looks like a school by day`, async ({ mock }) => {
    const features = await loadFeatures();
    mock.timers.enable({ apis: ['Date'], now: new Date(start) });
    const { state, now } = new DemoSite('http://school', features, profiles.current);

    const times = [...timesIn({ people: state.people, ...state.data }, now)];
    const wrong = times.filter(({ place, time }) => {
      const clock = new Date(time * 1000).toTimeString().slice(0, 5);

      return kinds.any.test(place)
        ? false
        : kinds.end.test(place)
          ? clock !== '23:59'
          : kinds.opening.test(place)
            ? clock !== '07:00'
            : time > now || clock < '07:00' || clock > '21:00';
    });
    assert.ok(times.length > 1000);
    assert.deepEqual([...new Set(wrong.map(({ place }) => place))], []);

    const steps = Array.from({ length: 1000 }, (_, index) => ago(now, (index + 1) * 5 * minute));
    assert.ok(steps.every((time, index) => time < (steps[index - 1] ?? now)));
  });
}

/** All numbers that are within some years of now, with the names that lead to them. */
function* timesIn(
  value: unknown,
  now: number,
  place = '',
): Generator<{ place: string; time: number }> {
  if (typeof value === 'number' && Math.abs(value - now) < 2000 * day) {
    yield { place, time: value };
  } else if (Array.isArray(value)) {
    for (const item of value) {
      // Dates of activities stand among the events of the calendar.
      yield* timesIn(item, now, place === 'calendar.events' ? `calendar.${item.type}` : place);
    }
  } else if (value && typeof value === 'object' && !ArrayBuffer.isView(value)) {
    for (const [name, inner] of Object.entries(value)) {
      yield* timesIn(inner, now, place ? `${place}.${name}` : name);
    }
  }
}
