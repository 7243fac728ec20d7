import { Pipe, PipeTransform } from '@angular/core';

import { CoreText } from '@/services/text/text';
import { readNumber } from './read-number';

/** A number of bytes as people read it: "1.5 MB". */
@Pipe({ name: 'coreBytesToSize' })
export class CoreBytesToSizePipe implements PipeTransform {
  transform(value: number | string): string {
    const bytes = readNumber(value, 'CoreBytesToSizePipe');

    return bytes === undefined ? String(value) : CoreText.bytesToSize(bytes, 1);
  }
}
