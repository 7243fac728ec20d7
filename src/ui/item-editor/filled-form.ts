import { computed, type Signal, signal, type WritableSignal } from '@angular/core';

import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import type { CoreEditedForm } from './edited-items';
import { type WithFiles, withOwnList } from './item-files';

/** Tells what somebody has written in a form from what it was filled with. */
export class FilledForm<Input extends object> {
  /** What is in the form, as it was noted last. */
  readonly input: Signal<Input>;
  readonly isChanged = computed(() => JSON.stringify(this.input()) !== this.filledText());

  private readonly noted: WritableSignal<Input>;
  /** As text, since lists of files change in place. */
  private readonly filledText = signal('');

  constructor(private readonly form: CoreEditedForm<Input>) {
    this.noted = signal(form.getRawValue());
    this.input = this.noted.asReadonly();
  }

  read(): Input {
    return this.form.getRawValue();
  }

  note(): void {
    this.noted.set(this.read());
  }

  put(input: Partial<Input>): void {
    this.form.patchValue(withOwnList(input));
  }

  /** What it was filled with. */
  get filled(): Input {
    return JSON.parse(this.filledText()) as Input;
  }

  /** All that differs from this is what somebody has written. */
  set filled(input: Input) {
    this.filledText.set(JSON.stringify(input));
  }

  /** Fills in an item, but for the fields that somebody has decided on already. Answers what the form had without these. */
  fill(item: Partial<Input>): Input {
    const written = this.findWritten();
    const { files: former } = this.filled as WithFiles;
    this.put(item);
    const filled = this.read();
    this.put(this.joinFiles(written, former, filled));

    return filled;
  }

  /**
   * Fills in what nobody here has written. At no moment does it count as written: it would be kept in the place of the draft that
   * somebody has put aside.
   */
  take(item: Partial<Input>): void {
    const shown = this.read();
    const known = Object.entries(item).filter(([name]) => name in shown);
    this.filled = { ...shown, ...Object.fromEntries(known) };
    this.put(item);
    this.filled = this.read();
  }

  /** Fills in what is newer, where nobody has changed anything. */
  follow(newer: Partial<Input>): void {
    const { filled } = this;
    const written = this.findWritten();
    const followed = Object.entries(newer).filter(([name]) => name in filled && !(name in written));
    const item = Object.fromEntries(followed) as Partial<Input>;
    // In this order, as in `take`.
    this.filled = { ...filled, ...item };
    this.put(item);
    const shown = this.read();
    followed.forEach(([name]) => (filled[name as keyof Input] = shown[name as keyof Input]));
    this.filled = filled;
  }

  /** Changes the files in the form as others have done it: nobody here has changed them by that. */
  followFiles(join: <Version extends object>(version: Version) => Version): void {
    const shown = this.read();
    const joined = join(shown);
    // In this order, as in `take`.
    this.filled = join(this.filled);
    if (JSON.stringify(joined) !== JSON.stringify(shown)) {
      const { files, fileFields } = joined as WithFiles;
      this.put({ files, fileFields } as WithFiles as Partial<Input>);
    }
  }

  /** A version with the files that came to the site since it had the `former` ones, and without those that went there. */
  joinFiles<Version extends WithFiles>(
    version: Version,
    former?: CoreFormFile[],
    { files: onSite, fileFields }: WithFiles = {},
  ): Version {
    const { files } = version;
    if (!files || !former || !onSite) {
      return version;
    }
    if (this.form.get?.('files')) {
      return { ...version, files: CoreFileUploader.joinFileLists(former, files, onSite) };
    }

    // Where they belong to several fields, others may have put theirs in any of these.
    return CoreFileUploader.areFileListDifferent(former, files)
      ? version
      : { ...version, files: onSite, fileFields };
  }

  /** From now on, only what differs from `filled` counts as written: fields are no longer `dirty`. */
  forgetDecisions(): void {
    this.form.markAsPristine?.();
  }

  /** Whether another version of the item has something else in one of its fields. */
  differs(other: Partial<Input>, from = this.input()): boolean {
    const isOther = ([name, shown]: [string, unknown]) => {
      const value = other[name as keyof Input];

      return name === 'files'
        ? CoreFileUploader.areFileListDifferent(shown as CoreFormFile[], value as CoreFormFile[])
        : JSON.stringify(shown) !== JSON.stringify(value);
    };

    return Object.entries(from).some((field) => field[0] in other && isOther(field));
  }

  /** The fields that somebody has decided on since the form was filled, be it for the same again. */
  private findWritten(): Partial<Input> {
    const { filled } = this;
    const isWritten = ([name, value]: [string, unknown]) =>
      this.form.get?.(name)?.dirty ||
      JSON.stringify(value) !== JSON.stringify(filled[name as keyof Input]);

    return Object.fromEntries(Object.entries(this.input()).filter(isWritten)) as Partial<Input>;
  }
}
