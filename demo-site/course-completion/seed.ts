/** What completes a course, by its id: these activities, and the word of the student. */
export const completionRules: Record<number, { activities: number[]; any?: boolean }> = {
  2: { activities: [100, 120] },
  3: { activities: [], any: true },
};
