import { CoreActivitySync } from '@/services/course/activity-sync';
import { QUIZ_ATTEMPT } from './attempt-work';
import { AddonModQuiz } from './quiz-service';

/** Sends what people have answered and submitted, at once or when there is a connection again. */
export const AddonModQuizSync = new CoreActivitySync(AddonModQuiz, [QUIZ_ATTEMPT]);
