import { formatTable } from './format-table';

it('tells which works are graded in words, and which say more than their grade', () => {
  const row = (grade: string, range: string, feedback: string) => ({
    id: 1,
    gradeitem: 'A poem',
    itemtype: 'item' as const,
    level: 1,
    grade,
    range,
    feedback,
  });
  const { rows } = formatTable({
    courseid: 2,
    userid: 4,
    columns: ['grade', 'range', 'feedback'],
    rows: [
      row('-', 'Not yet&ndash;Good', '-'),
      row('7.50', '0&ndash;10', '<p>Who <b>answers</b>?</p>'),
      row('7.50', '-', '<p><img src="smile.png"></p>'),
      row('-', '-', '<p>&nbsp;</p>'),
    ],
  });

  expect(rows.map(({ isInWords, expandable }) => [isInWords, expandable])).toEqual([
    [true, true],
    [false, true],
    [false, true],
    [false, false],
  ]);
});
