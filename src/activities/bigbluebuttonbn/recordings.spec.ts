import type { AddonModBBBColumn } from './bbb.contract';
import { readRecordings } from './recordings';

const column = (key: string, rest: Partial<AddonModBBBColumn> = {}) => ({
  ...{ key, label: `The ${key}` },
  ...rest,
});
const columns = [
  column('playback', { allowHTML: true }),
  column('recording', { allowHTML: true }),
  column('description', { allowHTML: true }),
  column('date', { formatter: 'customDate' }),
  column('duration'),
];

const detailsOf = (row: Record<string, string | number>) =>
  readRecordings({ columns, parsedData: [row] })[0].details.map(({ value }) => value);

it('finds the ways to play a recording, and runs nothing of its markup', () => {
  const playback = `<img src="x" onerror="window.isHacked = true">
    <a href="https://school.example/play?a=1&amp;b=2" data-target="video">Video</a><a href="/n"><i></i></a>`;
  const [recording] = readRecordings({
    columns,
    parsedData: [{ recording: '<span>Our\n <b>river</b></span>', playback, actionbar: 'x' }],
  });
  expect(recording).toMatchObject({
    name: 'Our river',
    playbackLabel: 'The playback',
    playbacks: [
      { name: 'Video', url: 'https://school.example/play?a=1&b=2', icon: 'fas-video' },
      { name: '', url: '/n', icon: 'fas-circle-play' },
    ],
  });
  expect('isHacked' in window).toBe(false);
});

it.each([
  [{ description: ' <p> </p> ' }, []],
  [{ description: '<img src="a.png">' }, ['<img src="a.png">']],
  [{ description: '<i class="quickeditlink"><span> <b>Rain</b> </span></i>' }, ['<b>Rain</b>']],
  [{ date: 'yesterday', duration: 45 }, ['yesterday', '45']],
  [{ duration: '', unknown: 'x' }, []],
])('shows of %j: %j', (row, expected) => {
  expect(detailsOf(row as Record<string, string | number>)).toEqual(expected);
});
