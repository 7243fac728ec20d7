import { CoreConstants } from '@/services/constants';

/** What types of resources can do: people read, watch or download them, and get no grade. */
export const RESOURCE_FEATURES = {
  [CoreConstants.FEATURE_MOD_ARCHETYPE]: CoreConstants.MOD_ARCHETYPE_RESOURCE,
  [CoreConstants.FEATURE_GROUPS]: false,
  [CoreConstants.FEATURE_GROUPINGS]: false,
  [CoreConstants.FEATURE_MOD_INTRO]: true,
  [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
  [CoreConstants.FEATURE_GRADE_HAS_GRADE]: false,
  [CoreConstants.FEATURE_GRADE_OUTCOMES]: false,
  [CoreConstants.FEATURE_BACKUP_TAVREK2]: true,
  [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
  [CoreConstants.FEATURE_MOD_PURPOSE]: 'content',
};
