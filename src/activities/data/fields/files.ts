import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFile } from '@/services/files/file';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreUtils } from '@/services/util/utils';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreFilesComponent } from '@/ui/files/files';
import { type AddonModDataFieldKind, AddonModDataFieldInput } from './field-kind';

@Component({
  selector: 'addon-mod-data-file-input',
  template: `
    <core-attachments
      allowOffline
      component="mod_data"
      [title]="field().name"
      [required]="field().required"
      [files]="files()"
      [maxSize]="database().maxbytes"
      [maxSubmissions]="1"
      [acceptedTypes]="isPicture ? 'web_image' : ''"
      [componentId]="database().cmid"
      [courseId]="database().course"
    />
    @if (isPicture && files().length) {
      <ion-input
        fill="outline"
        labelPlacement="stacked"
        [label]="'addon.mod_data.picturetext' | translate"
        [helperText]="'addon.mod_data.picturetexthelp' | translate"
        [formControl]="control()"
      />
    }
    @if (field().description) {
      <p class="help">{{ field().description }}</p>
    }
  `,
  styleUrl: './field-input.scss',
  imports: [CoreAttachmentsComponent, IonInput, ReactiveFormsModule, TranslatePipe],
  // The list of files changes in place.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModDataFileInputComponent extends AddonModDataFieldInput<string> {
  protected get isPicture(): boolean {
    return this.field().type === 'picture';
  }
}

export const PICTURE: AddonModDataFieldKind<string> = {
  input: AddonModDataFileInputComponent,
  empty: '',
  hasFiles: true,
  textOf: (value) => value,
  show: ({ value: alt, files: [file] }) => ({ src: urlOf(file), alt }),
};

export const FILE: AddonModDataFieldKind<string> = {
  input: AddonModDataFileInputComponent,
  empty: '',
  hasFiles: true,
  textOf: () => '',
  show: ({ files }, database) => ({
    component: CoreFilesComponent,
    data: { files, component: 'mod_data', componentId: database.cmid },
    text: urlOf(files[0]),
  }),
};

const urlOf = (file: CoreFormFile) =>
  CoreUtils.isFileEntry(file) ? CoreFile.getFileEntryURL(file) : file.fileurl;
