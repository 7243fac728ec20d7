import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { CoreDbSchema } from '@/services/db/schema';
import { DownloadStatus } from '@/services/files/download-status';

const TABLE = 'course_status';
const SCHEMA: CoreDbSchema = {
  name: 'CoreCourseStatus',
  version: 1,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'courseId', type: 'INTEGER', primaryKey: true },
        { name: 'status', type: 'TEXT', notNull: true },
        // The state before a download began, for when that is cut off.
        { name: 'previous', type: 'TEXT', notNull: true },
      ],
    },
  ],
};

const STORE = `insert into course_status (courseId, status, previous) values (?, ?, 'notdownloaded')
  on conflict (courseId) do update set status = excluded.status,
    previous = case when status = 'downloading' then previous else status end`;

/** How much of a course the device keeps for this account. */
export async function getCourseStatus(siteId: string, courseId: number): Promise<DownloadStatus> {
  const db = await open(siteId);
  const row = await db.getRecord<{ status: DownloadStatus }>(TABLE, { courseId });

  return row?.status ?? DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED;
}

export async function storeCourseStatus(
  siteId: string,
  courseId: number,
  status: DownloadStatus,
): Promise<void> {
  await (await open(siteId)).execute(STORE, [courseId, status]);
}

/** Puts a course whose download was cut off back to its state before, and answers the state that it has now. */
export async function restoreCourseStatus(
  siteId: string,
  courseId: number,
): Promise<DownloadStatus> {
  const db = await open(siteId);
  await db.execute(
    `update ${TABLE} set status = previous where courseId = ? and status = 'downloading'`,
    [courseId],
  );

  return getCourseStatus(siteId, courseId);
}

export async function clearCourseStatuses(siteId: string): Promise<void> {
  await (await open(siteId)).deleteRecords(TABLE);
}

export async function getDownloadedCourseIds(siteId: string): Promise<number[]> {
  const { DOWNLOADED, DOWNLOADING, OUTDATED } = DownloadStatus;
  const db = await open(siteId);
  const rows = await db.getRecords<{ courseId: number }>(TABLE, {
    status: [DOWNLOADED, DOWNLOADING, OUTDATED],
  });

  return rows.map(({ courseId }) => courseId);
}

function open(siteId: string): Promise<CoreDatabase> {
  return CoreDb.applySchemas(CoreDb.site(siteId), [SCHEMA]);
}
