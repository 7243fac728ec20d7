import { booleanAttribute } from '@angular/core';

/**
 * For inputs that are on unless somebody says otherwise: `input(true, { transform: onByDefault })`. Takes a boolean or
 * the text of an attribute. Inputs that are off by default use Angular's `booleanAttribute`.
 */
export function onByDefault(value: unknown): boolean {
  return value === undefined || value === null || booleanAttribute(value);
}
