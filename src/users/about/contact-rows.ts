import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUtils } from '@/services/util/utils';

export interface CoreUserContactRow {
  /** The key of its name. */
  label: string;
  value: string;
  /** Where a tap leads: to an e-mail or a call. */
  href?: string;
}

/** The ways to reach a person, and where they are. What isn't known has no row. */
export function readContactRows(
  user: CoreUserProfileRecord,
  options: { timezone?: string; showDepartment: boolean },
): CoreUserContactRow[] {
  const { email, country, city, phone1, phone2, institution, department, idnumber } = user;
  const rows: [string, string | undefined, string?][] = [
    ['core.user.email', email, 'mailto:'],
    ['core.user.country', country && CoreUtils.getCountryName(country)],
    ['core.user.city', city],
    ['core.timezone', options.timezone],
    ['core.user.phone1', phone1, 'tel:'],
    ['core.user.phone2', phone2, 'tel:'],
    ...(options.showDepartment
      ? ([
          ['core.user.institution', institution],
          ['core.user.department', department],
          ['core.user.idnumber', idnumber],
        ] as [string, string | undefined][])
      : []),
  ];

  return rows.flatMap(([label, value, scheme]) =>
    value ? [{ label, value, href: scheme && scheme + value }] : [],
  );
}
