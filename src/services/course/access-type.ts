/** How somebody reaches a course: as one who takes part, or as a guest who only looks. */
export enum CoreCourseAccessDataType {
  ACCESS_DEFAULT = 'default',
  ACCESS_GUEST = 'guest',
}
