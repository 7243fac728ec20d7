/*
 * Lets ZelmarLoginHelper register its listeners while the app starts.
 */
import { ZelmarLoginHelper } from '@/login/zelmar-login-helper';

export function registerListeners(): void {
  ZelmarLoginHelper.registerListeners();
}
