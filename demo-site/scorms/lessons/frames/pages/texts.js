/**
 * Keeps the tour's sentences under exact keys: textFor('fish') finds one, while textFor('kali')
 * gives undefined, because that key is 'word=kali'.
 */
var texts = {
  square: 'Fatahillah Square was the centre of the old town.',
  harbour: 'Wooden ships still carry timber to Sunda Kelapa.',
  bridge: 'The drawbridge was built in 1628, and is called the Chicken Market Bridge.',
  cafe: 'Café Batavia has stood at the square for two hundred years.',
  fish: 'The fish market opens at four in the morning.',
  'word=kali': 'Kali: a river',
};

function textFor(name) {
  return texts[name];
}
