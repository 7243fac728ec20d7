import { troubledActivity } from './troubled.ts';

/* Its script throws as soon as the account is opened. */
export default troubledActivity(
  'mod_compost',
  { id: 3311, name: { en: 'Compost thermometer', id: 'Termometer kompos' } },
  {
    init: () => ({ javascript: `throw new Error('The thermometer was never calibrated');` }),
    view: () => ({ html: '<p>58 °C</p>' }),
  },
);
