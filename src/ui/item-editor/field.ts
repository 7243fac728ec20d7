import { FormControl } from '@angular/forms';

/** A field of a form that always has a value. */
export const field = <Value>(value: Value) => new FormControl(value, { nonNullable: true });
