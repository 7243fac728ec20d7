import { makeProfileControl } from './profile-field';

it.each([
  ['1990', '2015', '2010-12-31', null],
  ['1990', '2015', '2015-12-31T23:59:00', null],
  ['1990', '2015', '2016-01-01', '1990–2015'],
  ['1990', '2015', '1989-12-31', '1990–2015'],
  ['1990', '0', '2030-01-01', null],
  ['', '', '1900-01-01', null],
])('A date from %s to %s may be %s, unless told otherwise: %s', (param1, param2, value, years) => {
  const type = { id: 1, shortname: 'birthday', name: 'Birthday', datatype: 'datetime' };
  const control = makeProfileControl({ ...type, param1, param2 });
  control.setValue(value);

  expect(control.errors).toEqual(years && { years: { max: years } });
});
