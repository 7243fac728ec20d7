import { CoreCourse } from '@/services/course/course';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import type {
  AddonModWorkshopAssessmentRecord,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionRecord,
} from '../workshop.contract';
import { AddonModWorkshop } from '../workshop-service';

export interface WorkshopReadOptions extends CoreSitesCommonWSOptions {
  /** Saves a question to the site where it is known. */
  cmId?: number;
}

/** The id of the module of a workshop. */
export async function moduleIdOf(workshopId: number, siteId?: string): Promise<number> {
  const { modName } = AddonModWorkshop;
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST };

  return (await CoreCourse.getModuleBasicInfoByInstance(workshopId, modName, options)).id;
}

export async function readById(
  workshopId: number,
  { cmId, ...options }: WorkshopReadOptions = {},
): Promise<AddonModWorkshopRecord> {
  return AddonModWorkshop.getWorkshop(
    cmId ?? (await moduleIdOf(workshopId, options.siteId)),
    options,
  );
}

/** Fails when there is none, or the person may not see it. */
export async function readSubmission(
  workshopId: number,
  submissionId: number,
  options?: WorkshopReadOptions,
): Promise<AddonModWorkshopSubmissionRecord> {
  const { submissions } = await readById(workshopId, options);

  return submissions.find(({ id }) => id === submissionId) ?? gone();
}

/** The same for an assessment, with the submission that it is about. */
export async function readAssessment(
  workshopId: number,
  assessmentId: number,
  options?: WorkshopReadOptions,
): Promise<{
  workshop: AddonModWorkshopRecord;
  submission: AddonModWorkshopSubmissionRecord;
  assessment: AddonModWorkshopAssessmentRecord;
}> {
  const workshop = await readById(workshopId, options);
  for (const submission of workshop.submissions) {
    const assessment = submission.assessments.find(({ id }) => id === assessmentId);
    if (assessment) {
      return { workshop, submission, assessment };
    }
  }

  return gone();
}

function gone(): never {
  throw new CoreError(Translate.instant('addon.mod_workshop.submissiongone'));
}
