import { FormControl, FormGroup } from '@angular/forms';

import type { CoreFormFile } from '@/services/files/file-helper';
import type { AddonModDataField, AddonModDataValue } from '../data.contract';
import type { AddonModDataFieldKind } from '../fields/field-kind';
import { AddonModDataFieldsDelegate } from '../fields/kinds';
import { type AddonModDataInput, filesOfField } from '../written-entry';

export interface AddonModDataFormField {
  field: AddonModDataField;
  kind: AddonModDataFieldKind;
  control: FormControl<AddonModDataValue>;
  /** Changes in place. */
  files: CoreFormFile[];
}

type Input = AddonModDataInput & { files: CoreFormFile[] };

/** What people fill in for an entry. Its fields come from the database. */
export class AddonModDataEntryForm {
  readonly groupId = new FormControl(0, { nonNullable: true });
  fields: AddonModDataFormField[] = [];

  private readonly values = new FormGroup<Record<string, FormControl<AddonModDataValue>>>({});
  private readonly all = new FormGroup({ groupId: this.groupId, values: this.values });
  readonly valueChanges = this.all.valueChanges;

  /** Makes the form for these fields. */
  build(fields: AddonModDataField[]): void {
    for (const field of fields) {
      const kind = AddonModDataFieldsDelegate.getKind(field.type);
      if (kind) {
        const control = new FormControl(kind.empty, { nonNullable: true });
        this.values.addControl(String(field.id), control);
        this.fields.push({ field, kind, control, files: [] });
      }
    }
  }

  getRawValue(): Input {
    const filled = this.fields.filter(({ files }) => files.length);
    // Dates and texts that somebody has emptied are null in the form.
    const values = this.fields.map(({ field, kind, control }) => [
      field.id,
      control.value ?? kind.empty,
    ]);

    return {
      groupId: this.groupId.value,
      values: Object.fromEntries(values),
      files: filled.flatMap(({ files }) => files),
      fileFields: filled.flatMap(({ files, field }) => files.map(() => field.id)),
    };
  }

  patchValue({ files, fileFields, ...others }: Partial<Input>): void {
    if (files && fileFields) {
      this.fields.forEach((one) => (one.files = filesOfField(one.field.id, fileFields, files)));
    }
    this.all.patchValue(others);
  }
}
