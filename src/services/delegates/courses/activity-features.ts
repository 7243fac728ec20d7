import { CoreConstants } from '@/services/constants';

/** What types of activities can do in which people take part. */
export const ACTIVITY_FEATURES = {
  [CoreConstants.FEATURE_GROUPS]: true,
  [CoreConstants.FEATURE_GROUPINGS]: true,
  [CoreConstants.FEATURE_MOD_INTRO]: true,
  [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
  [CoreConstants.FEATURE_COMPLETION_HAS_RULES]: true,
  [CoreConstants.FEATURE_GRADE_HAS_GRADE]: false,
  [CoreConstants.FEATURE_GRADE_OUTCOMES]: false,
  [CoreConstants.FEATURE_BACKUP_TAVREK2]: true,
  [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
  [CoreConstants.FEATURE_MOD_PURPOSE]: 'communication',
};

/** The same for those in which people are graded. */
export const GRADED_ACTIVITY_FEATURES = {
  ...ACTIVITY_FEATURES,
  [CoreConstants.FEATURE_GRADE_HAS_GRADE]: true,
  [CoreConstants.FEATURE_GRADE_OUTCOMES]: true,
  [CoreConstants.FEATURE_MOD_PURPOSE]: 'assessment',
};
