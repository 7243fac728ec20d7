import type { SiteRefusal } from '../../src/services/sites/protocol.contract.ts';
import { say, type Language, type Text } from './text.ts';

/** Codes that several functions answer with. A feature gives the words for its own codes when it refuses. */
const messages: Record<string, Text> = {
  sessionended: {
    en: 'Your session has ended. Please sign in again.',
    id: 'Sesi Anda sudah berakhir. Silakan masuk lagi.',
  },
  forcepasswordchangenotice: {
    en: 'Please choose a new password before you go on.',
    id: 'Silakan buat kata sandi baru sebelum melanjutkan.',
  },
  policynotagreed: {
    en: 'Please read and accept the rules of this site first.',
    id: 'Silakan baca dan setujui dulu aturan situs ini.',
  },
  profileincomplete: {
    en: 'Please complete your profile first.',
    id: 'Silakan lengkapi profil Anda dulu.',
  },
  invalidlogin: {
    en: 'Wrong user name or password. Please try again.',
    id: 'Nama pengguna atau kata sandi salah. Silakan coba lagi.',
  },
  usernotconfirmed: {
    en: 'Your account isn’t confirmed yet. Please open the link in our e-mail.',
    id: 'Akun Anda belum dikonfirmasi. Silakan buka tautan dalam email kami.',
  },
  usersuspended: {
    en: 'Your account is suspended. Please ask the school office.',
    id: 'Akun Anda sedang dinonaktifkan. Silakan hubungi tata usaha sekolah.',
  },
  invalidparameter: {
    en: 'Something is missing or wrong in what was sent.',
    id: 'Data yang dikirim kurang atau salah.',
  },
  invalidrecord: {
    en: 'This doesn’t exist any more.',
    id: 'Data ini sudah tidak ada.',
  },
  nopermissions: {
    en: 'You may not do this.',
    id: 'Anda tidak boleh melakukan ini.',
  },
  notenrolled: {
    en: 'You aren’t enrolled in this course.',
    id: 'Anda tidak terdaftar di mata pelajaran ini.',
  },
  unknownfunction: {
    en: 'This site doesn’t offer that.',
    id: 'Situs ini tidak menyediakan fungsi itu.',
  },
  filetoolarge: {
    en: 'The file is too large.',
    id: 'Berkas terlalu besar.',
  },
  writewithdrawn: {
    en: 'This was sent again meanwhile.',
    id: 'Ini sudah dikirim ulang.',
  },
  sitemaintenance: {
    en: 'Our site is closed for maintenance. Please come back in an hour.',
    id: 'Situs kami sedang dalam perawatan. Silakan kembali satu jam lagi.',
  },
  servererror: {
    en: 'Something went wrong on this site. Please try again later.',
    id: 'Terjadi kesalahan di situs ini. Silakan coba lagi nanti.',
  },
};

/** The site says no. Anything else that is thrown is a fault of the demo site itself. */
export class Refusal extends Error {
  readonly errorcode: string;
  readonly debug?: SiteRefusal['debug'];
  available?: number;
  private text: Text;

  constructor(errorcode: string, text?: Text, debug?: SiteRefusal['debug']) {
    super(errorcode);
    this.errorcode = errorcode;
    this.text = text ?? messages[errorcode] ?? messages['servererror'];
    this.debug = debug;
  }

  record(language: Language): SiteRefusal {
    // What isn't set leaves no trace in the JSON.
    const { errorcode, debug, available } = this;
    return { errorcode, message: say(this.text, language), debug, available };
  }
}

/** Ends the call. The words may be left out for the codes of the list above. */
export function refuse(errorcode: string, text?: Text): never {
  throw new Refusal(errorcode, text);
}

/** What has this id, or a refusal when there is nothing. */
export const requireById = <Item extends { id: number }>(items: Item[], wanted?: number): Item =>
  items.find(({ id }) => id === wanted) ?? refuse('invalidrecord');

/** Refuses a call in which one of these parameters is missing or empty. */
export function need<Params extends object>(params: Params, ...names: (keyof Params & string)[]) {
  for (const name of names) {
    if (params[name] === undefined || params[name] === null || params[name] === '') {
      throw new Refusal('invalidparameter', undefined, { details: `Missing parameter: ${name}` });
    }
  }
}
