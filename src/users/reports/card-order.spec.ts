import { cardOrder } from './card-order';

it.each([
  [
    ['Ani', 'Bogor'],
    [0, 1],
  ],
  [
    [null, '<p>&nbsp;</p>', 'Bogor', 3],
    [2, 0, 1, 3],
  ],
  [
    ['<img src="a.png">', 'Bogor'],
    [0, 1],
  ],
  [
    [0, 'Bogor'],
    [0, 1],
  ],
  [
    ['', null],
    [0, 1],
  ],
])('names a card after the first cell that says something: %j', (columns, order) => {
  expect(cardOrder({ columns })).toEqual(order);
});
