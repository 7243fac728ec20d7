import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDb } from '@/services/db/db';
import { TABLE } from './module-records-table';

export interface ModuleDownloadRecord {
  cmId: number;
  /** Null for downloads of earlier versions. */
  courseId: number | null;
  /** When the module had last changed on the site, in the site's time. */
  changed: number;
  /** When it was downloaded, in seconds; null for downloads of earlier versions. */
  downloaded: number | null;
}

/** The modules that an account has on this device, whole. */
@Injectable({ providedIn: 'root' })
export class CoreModuleDownloadRecordsProvider {
  /** Reads under way, by site: courses ask for hundreds of modules at once. */
  private readonly reads = new Map<string, Promise<Map<number, ModuleDownloadRecord>>>();

  async get(siteId: string, cmId: number): Promise<ModuleDownloadRecord | undefined> {
    return (await this.readAll(siteId)).get(cmId);
  }

  async getIds(siteId: string): Promise<Set<number>> {
    return new Set((await this.readAll(siteId)).keys());
  }

  /** The courses of these modules. */
  async getCourseIds(siteId: string): Promise<number[]> {
    const records = [...(await this.readAll(siteId)).values()];

    return [...new Set(records.flatMap(({ courseId }) => courseId ?? []))];
  }

  async store(siteId: string, record: ModuleDownloadRecord): Promise<void> {
    await CoreDb.site(siteId).insertRecord(TABLE, record);
    this.reads.delete(siteId);
  }

  /** Without a module: of all. */
  async delete(siteId: string, cmId?: number): Promise<void> {
    await CoreDb.site(siteId).deleteRecords(TABLE, cmId === undefined ? {} : { cmId });
    this.reads.delete(siteId);
  }

  private readAll(siteId: string): Promise<Map<number, ModuleDownloadRecord>> {
    const running = this.reads.get(siteId);
    if (running) {
      return running;
    }
    const read = CoreDb.site(siteId)
      .getRecords<ModuleDownloadRecord>(TABLE)
      .then((records) => new Map(records.map((record) => [record.cmId, record])))
      .finally(() => this.reads.get(siteId) === read && this.reads.delete(siteId));
    this.reads.set(siteId, read);

    return read;
  }
}

export const CoreModuleDownloadRecords = makeSingleton(CoreModuleDownloadRecordsProvider);
