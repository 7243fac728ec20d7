/*
 * Follows sign-up answers from the form to what a site gets, then adds a kind of field by a
 * handler of its own. Handlers are chosen by datatype; a field without one is left out of the
 * data, and counts as an obstacle just when it is required.
 */
import type { CoreSignupProfileField } from '@/services/sites/accounts.contract';
import { CoreUserProfileFieldDelegate } from './profile-field-delegate';

const field = (shortname: string, datatype: string, more = {}): CoreSignupProfileField => ({
  id: 1,
  shortname,
  datatype,
  name: shortname,
  signup: true,
  ...more,
});

it('writes what people answer to a site’s own questions as the site takes it', async () => {
  const fields = [
    field('news', 'checkbox'),
    field('birthday', 'datetime'),
    field('class', 'menu'),
    field('badge', 'hologram'),
    field('locker', 'text', { signup: false }),
  ];
  const values = {
    profile_field_news: false,
    profile_field_birthday: '2008-03-05',
    profile_field_class: '10 A',
    profile_field_badge: 'x',
    profile_field_locker: '12',
  };

  // As this is for signing up, "locker" is left out for its signup: false, and "badge" for want of
  // a handler. A date alone is read as noon in local time, so 2008-03-05 becomes the seconds of
  // 12:00 on that day.
  const data = await CoreUserProfileFieldDelegate.getDataForFields(fields, true, 'email', values);
  expect(data.map(({ name, value }) => [name, value])).toEqual([
    ['profile_field_news', '0'],
    ['profile_field_birthday', String(new Date(2008, 2, 5, 12).getTime() / 1000)],
    ['profile_field_class', '10 A'],
  ]);

  expect(CoreUserProfileFieldDelegate.hasRequiredUnsupportedField(fields)).toBe(false);
  CoreUserProfileFieldDelegate.registerHandler({
    name: 'AddonUserProfileFieldColour',
    type: 'colour',
    isEnabled: async () => true,
    writeValue: (value) => `#${value}`,
  });
  // Required, but supported now that a handler for "colour" is registered.
  const colour = [field('favourite', 'colour', { required: true })];
  expect(CoreUserProfileFieldDelegate.hasRequiredUnsupportedField(colour)).toBe(false);
  expect(
    await CoreUserProfileFieldDelegate.getDataForFields(colour, true, 'email', {
      profile_field_favourite: 'f00',
    }),
  ).toEqual([{ type: 'colour', name: 'profile_field_favourite', value: '#f00' }]);

  const needed = field('badge', 'hologram', { required: true });
  expect(CoreUserProfileFieldDelegate.hasRequiredUnsupportedField([needed])).toBe(true);
});
