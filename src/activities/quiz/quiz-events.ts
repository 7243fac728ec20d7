declare global {
  interface CoreEventsData {
    /** Somebody has submitted an attempt, or its time has ended. `synced`: the site has it. */
    addon_mod_quiz_attempt_finished: {
      quizId: number;
      attemptId: number;
      synced: boolean;
      siteId: string;
    };
  }
}

export const ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT = 'addon_mod_quiz_attempt_finished';
