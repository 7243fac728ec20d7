import { isPlatform } from '@ionic/core/components';

/** The `inputmode` of fields for numbers that may be below zero: on iPhones, the keyboard for numbers has no minus. */
export const numberKeyboard = (): 'text' | 'decimal' => (isPlatform('iphone') ? 'text' : 'decimal');
