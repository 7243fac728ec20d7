import { toChoices } from './choices';

it('offers names without markup, in one language', () => {
  const name =
    '<span class="multilang" lang="id">Seni</span><span class="multilang" lang="en">Arts</span> &amp; crafts';
  expect(toChoices([{ id: 7, name }])).toEqual([{ id: 7, name: 'Arts & crafts' }]);
});
