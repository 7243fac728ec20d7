export const USER_BIOMETRIC_LOGIN_CHANGED = 'user_biometric_login_changed';

declare global {
  interface CoreEventsData {
    user_biometric_login_changed: { enabled: boolean };
  }
}
