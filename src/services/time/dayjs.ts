import dayjs from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat';

// How the languages in `config/env.json` write dates.
import '@dates';

dayjs.extend(localizedFormat);

/** The date library, with the languages and plug-ins that the app uses. */
export { dayjs };
