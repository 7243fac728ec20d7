import { computed, signal } from '@angular/core';

import type { AddonPrivateFilesEntry } from './private-files.contract';

/** The choice of several files of a list. */
export class FileSelection {
  /** Where the chosen files lie: the records change with each answer of the site. */
  private readonly paths = signal<ReadonlySet<string> | undefined>(undefined);

  /** Nothing while nobody chooses. */
  readonly files = computed(() => {
    const paths = this.paths();

    return paths && this.getAll().filter((file) => paths.has(pathOf(file)));
  });

  constructor(private readonly getAll: () => AddonPrivateFilesEntry[]) {}

  has(file: AddonPrivateFilesEntry): boolean {
    return this.paths()?.has(pathOf(file)) ?? false;
  }

  /** Without files, the choice begins with none. */
  add(...files: AddonPrivateFilesEntry[]): void {
    this.paths.update((paths = new Set()) => new Set([...paths, ...files.map(pathOf)]));
  }

  change(file: AddonPrivateFilesEntry, isSelected: boolean): void {
    if (isSelected) {
      this.add(file);
    } else {
      this.paths.update(
        (paths = new Set()) => new Set([...paths].filter((path) => path !== pathOf(file))),
      );
    }
  }

  changeAll(isSelected: boolean): void {
    this.paths.set(new Set(isSelected ? this.getAll().map(pathOf) : []));
  }

  end(): void {
    this.paths.set(undefined);
  }
}

const pathOf = ({ filepath, filename }: AddonPrivateFilesEntry) => `${filepath}${filename}`;
