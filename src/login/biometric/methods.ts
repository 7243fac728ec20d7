import type { BiometricMethod } from '@/platform/authenticator';

/** An icon, and the keys of texts. */
interface Wording {
  icon: string;
  login: string;
  enable: string;
  /** What the method is called within a sentence. */
  type: string;
  setting: string;
}

/** How each method shows: on its button, in the advice, and among the preferences. */
export const LOGIN_METHODS: Record<BiometricMethod, Wording> = {
  face: {
    icon: 'tavrek-face-id',
    login: 'zelmar.biometricloginloginwithfaceid',
    enable: 'zelmar.biometricloginenablefaceid',
    type: 'zelmar.biometriclogintypefaceid',
    setting: 'zelmar.settingsoptionsfacial',
  },
  finger: {
    icon: 'finger-print',
    login: 'zelmar.biometricloginloginwithtouchid',
    enable: 'zelmar.biometricloginenabletouchid',
    type: 'zelmar.biometriclogintypetouchid',
    setting: 'zelmar.settingsoptionsfingerprint',
  },
  biometric: {
    icon: 'finger-print',
    login: 'zelmar.biometricloginloginwithfingerprint',
    enable: 'zelmar.biometricloginenablefingerprint',
    type: 'zelmar.biometriclogintypefingerprint',
    setting: 'zelmar.settingsoptionsfingerprint',
  },
};
