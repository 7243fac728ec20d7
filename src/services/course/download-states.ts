/*
 * Keeps one row per course in the site's database, with its download status and the one to fall
 * back to. `storeCourseStatus` maintains both, and `restoreCourseStatus` relies on that to undo a
 * download that didn't finish. A course without a row counts as not downloaded.
 */
import { CoreDb } from '@/services/db/db';
import { DownloadStatus } from '@/services/files/download-status';
import { TABLE } from './download-states-table';

/**
 * Unqualified columns mean the row before the update, so `previous` gets the old status although
 * `status` is set first. From "downloaded" to "downloading", `previous` becomes "downloaded";
 * storing "downloading" again leaves it so.
 */
const STORE = `insert into course_status (courseId, status, previous) values (?, ?, 'notdownloaded')
  on conflict (courseId) do update set status = excluded.status,
    previous = case when status = 'downloading' then previous else status end`;

/** How much of a course the device keeps for this account. */
export async function getCourseStatus(siteId: string, courseId: number): Promise<DownloadStatus> {
  const db = CoreDb.site(siteId);
  const row = await db.getRecord<{ status: DownloadStatus }>(TABLE, { courseId });

  return row?.status ?? DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED;
}

export async function storeCourseStatus(
  siteId: string,
  courseId: number,
  status: DownloadStatus,
): Promise<void> {
  await CoreDb.site(siteId).execute(STORE, [courseId, status]);
}

/** Puts a course whose download was cut off back to its state before, and answers the state that it has now. */
export async function restoreCourseStatus(
  siteId: string,
  courseId: number,
): Promise<DownloadStatus> {
  const db = CoreDb.site(siteId);
  // The condition on `status` leaves a course alone whose download has already ended.
  await db.execute(
    `update ${TABLE} set status = previous where courseId = ? and status = 'downloading'`,
    [courseId],
  );

  return getCourseStatus(siteId, courseId);
}

export async function clearCourseStatuses(siteId: string): Promise<void> {
  await CoreDb.site(siteId).deleteRecords(TABLE);
}

export async function getDownloadedCourseIds(siteId: string): Promise<number[]> {
  const { DOWNLOADED, DOWNLOADING, OUTDATED } = DownloadStatus;
  const db = CoreDb.site(siteId);
  const rows = await db.getRecords<{ courseId: number }>(TABLE, {
    status: [DOWNLOADED, DOWNLOADING, OUTDATED],
  });

  return rows.map(({ courseId }) => courseId);
}
