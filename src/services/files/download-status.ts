/** How much of a file, an activity, a section or a course is kept on this device. */
export enum DownloadStatus {
  /** All of it, and it is current. */
  DOWNLOADED = 'downloaded',
  DOWNLOADING = 'downloading',
  /** All of it, but the site has a newer version. */
  OUTDATED = 'outdated',
  DOWNLOADABLE_NOT_DOWNLOADED = 'notdownloaded',
}
