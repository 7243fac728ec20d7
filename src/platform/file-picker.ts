import { Injectable } from '@angular/core';

import { makeSingleton } from './singleton';

/** Lets people choose files of their device. Phones offer their camera and microphone there too. */
@Injectable({ providedIn: 'root' })
export class FilePickerProvider {
  /** The chosen files; none when they gave up. `accept` lists types and extensions; any when empty. */
  pick(accept: string[] = [], isMultiple = false): Promise<File[]> {
    return new Promise((resolve) => {
      const input = document.createElement('input');
      input.type = 'file';
      input.accept = accept.join(',');
      input.multiple = isMultiple;
      // Some browsers forget what isn't part of the page.
      input.hidden = true;
      document.body.append(input);
      const finish = () => {
        input.remove();
        resolve([...(input.files ?? [])]);
      };
      input.addEventListener('change', finish, { once: true });
      input.addEventListener('cancel', finish, { once: true });
      input.click();
    });
  }
}

export const FilePicker = makeSingleton(FilePickerProvider);
