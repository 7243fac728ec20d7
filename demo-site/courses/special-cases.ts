/**
 * The course with all that is odd. It belongs to a student of its own and to the one who looks after the site, so that
 * everybody else sees a school.
 */
export const SPECIAL_CASES = 8;
export const specialTeacher = 2;
export const specialStudent = { id: 13, username: 'special' };
