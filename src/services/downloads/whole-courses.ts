import type { CoreDbConditions } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import { BEGUN, TABLE } from './whole-courses-table';

/** The courses that somebody wanted on this device as a whole. How much of them is there, their modules tell. */
export const WholeCourses = {
  async getIds(siteId: string): Promise<number[]> {
    const rows = await CoreDb.site(siteId).getRecords<{ courseId: number }>(TABLE);

    return rows.map(({ courseId }) => courseId);
  },

  async add(siteId: string, courseId: number): Promise<void> {
    await CoreDb.site(siteId).insertRecord(TABLE, { courseId });
  },

  /** Without a course: all. */
  async delete(siteId: string, courseId?: number): Promise<void> {
    const conditions: CoreDbConditions = courseId === undefined ? {} : { courseId };
    await CoreDb.site(siteId).deleteRecords(TABLE, conditions);
    await CoreDb.site(siteId).deleteRecords(BEGUN, conditions);
  },

  /** Those whose download was cut off, or is under way. */
  async getBegun(siteId: string): Promise<number[]> {
    const rows = await CoreDb.site(siteId).getRecords<{ courseId: number }>(BEGUN);

    return rows.map(({ courseId }) => courseId);
  },

  async noteBeginning(siteId: string, courseId: number): Promise<void> {
    await CoreDb.site(siteId).insertRecord(BEGUN, { courseId });
  },

  async noteEnd(siteId: string, courseId: number): Promise<void> {
    await CoreDb.site(siteId).deleteRecords(BEGUN, { courseId });
  },
};
