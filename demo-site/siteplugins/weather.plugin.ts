/*
 * Adds an activity whose `view` always refuses, so the app gets an error in place of its content.
 */
import { refuse } from '../core/refusal.ts';
import { troubledActivity } from './troubled.ts';

/* Its method fails. */
export default troubledActivity(
  'mod_weather',
  { id: 3310, name: { en: 'Weather station', id: 'Stasiun cuaca' } },
  {
    view: () =>
      refuse('nostation', {
        en: 'The weather station doesn’t answer.',
        id: 'Stasiun cuaca tidak menjawab.',
      }),
  },
);
