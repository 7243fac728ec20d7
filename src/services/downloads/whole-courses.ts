import { CoreDb } from '@/services/db/db';
import { TABLE } from './whole-courses-table';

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
    await CoreDb.site(siteId).deleteRecords(TABLE, courseId === undefined ? {} : { courseId });
  },
};
