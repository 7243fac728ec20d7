/*
 * Registers one style handler with CoreStyles while the app starts.
 */
import { ZelmarBasicBrandingHandler } from '@/services/styles/branding-handler';
import { CoreStyles } from '@/services/styles/styles';

export function showBranding(): void {
  CoreStyles.registerStyleHandler(ZelmarBasicBrandingHandler);
}
