import { keepBlanks } from './kept-blanks';

it('keeps the blanks that people have typed, and adds none to lists and tables', () => {
  expect(keepBlanks('Bus   7:00<br />\n  late')).toBe('Bus&nbsp;&nbsp; 7:00<br />\n&nbsp; late');

  const list = '\n  <ul>\n    <li>Boots</li>\n\n    <li>A  hat</li>\n  </ul>\n  ';
  expect(keepBlanks(list)).toBe(list.replace('A  hat', 'A&nbsp; hat'));
});
