import { withParts } from './sent-changes';

it.each([
  ['', 'New'],
  ['Crabs', '<p>Coast</p>New<h2>Eels</h2>'],
  [
    'Crabs (2)',
    '<p>Coast</p><h2>Crabs <a class="wiki_edit_section">Edit</a></h2><h4>Legs</h4>New<h2>Eels</h2>',
  ],
  [
    'Eels',
    '<p>Coast</p><h2>Crabs <a class="wiki_edit_section">Edit</a></h2><h4>Legs</h4><h3>Crabs</h3><p>More</p>New',
  ],
  [
    'Gone',
    '<p>Coast</p><h2>Crabs <a class="wiki_edit_section">Edit</a></h2><h4>Legs</h4><h3>Crabs</h3><p>More</p><h2>Eels</h2>',
  ],
])('shows what was just written in the section "%s"', (section, expected) => {
  const page =
    '<p>Coast</p><h2>Crabs <a class="wiki_edit_section">Edit</a></h2><h4>Legs</h4><h3>Crabs</h3><p>More</p><h2>Eels</h2>';

  expect(withParts(page, [{ section, content: 'New' }])).toBe(expected);
});
