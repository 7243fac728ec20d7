import { CoreWSError } from '@/services/errors/errors';
import { redact } from './redact';

const SECRET = 'a1b2c3d4e5f60718293a4b5c6d7e8f90';

describe('redact', () => {
  it.each([
    `https://school.example/pluginfile/5/a.pdf?token=${SECRET}&forcedownload=1`,
    `https://school.example/tokenpluginfile/${SECRET}/5/a.pdf`,
    `https://school.example/login?key=${SECRET}&userid=2`,
    `https://ana:${SECRET}@school.example/`,
    `https://school.example/go?to=https%3A%2F%2Fx.example%2F%3Fwstoken%3D${SECRET}%26id%3D4`,
    `tavrekmobile://token=${SECRET}`,
    `tavrekmobile://https://school.example?qrlogin=${SECRET}&userid=2`,
    `signature:::${SECRET}:::${SECRET}`,
    `username=ana&password=${SECRET}`,
    `Password: ${SECRET}`,
    `Authorization: Bearer ${SECRET}`,
    `Authorization: Basic ${SECRET}`,
    `Cookie: id=5; session=${SECRET}`,
    `Sent Bearer ${SECRET} to the site`,
    `Refused: {"username":"ana","password":"my \\"long; pass, ${SECRET}"}`,
    JSON.stringify({ data: JSON.stringify({ privateToken: `quote " ${SECRET}` }) }),
    JSON.stringify({ passcode: 123, tokens: SECRET }),
  ])('hides the secret in %s', (text) => {
    expect(redact(text)).not.toContain(SECRET);
    expect(redact(text)).toContain('[hidden]');
  });

  it.each([
    'keyboard',
    'The key points: read, write',
    'The password is too short',
    'Enter your username and password.',
    'A secretary brings tokens of thanks',
    'The bearer of this card may enter',
    'https://school.example/mod/forum/discuss.php?d=5&keyword=maths#p12',
    'Meet at 10:30 :: room 4, ana@school.example',
    '{"key":"participants","name":"Forgotten password?","value":"yes"}',
  ])('leaves alone: %s', (text) => {
    expect(redact(text)).toBe(text);
  });

  it('hides secrets in records, lists and headers, and keeps the rest as it is', () => {
    const data = {
      userid: 5,
      sitename: 'School',
      isSSOToken: true,
      token: SECRET,
      privateToken: SECRET,
      userprivateaccesskey: SECRET,
      newpassword1: 'x',
      column: { key: 'participants' },
      login: { key: SECRET },
      headers: new Headers({ Authorization: `Bearer ${SECRET}`, Accept: 'text/html' }),
      fields: [
        { name: 'quizpassword', value: 'x' },
        { name: 'answer', value: 'x' },
      ],
      url: new URL(`https://school.example/?token=${SECRET}`),
      service: document.body,
      empty: null,
    };
    const before = JSON.stringify(data);

    expect(redact(data)).toEqual({
      userid: 5,
      sitename: 'School',
      isSSOToken: true,
      token: '[hidden]',
      privateToken: '[hidden]',
      userprivateaccesskey: '[hidden]',
      newpassword1: '[hidden]',
      column: { key: 'participants' },
      login: { key: '[hidden]' },
      headers: { authorization: '[hidden]', accept: 'text/html' },
      fields: [
        { name: 'quizpassword', value: '[hidden]' },
        { name: 'answer', value: 'x' },
      ],
      url: 'https://school.example/?token=[hidden]',
      service: '[HTMLBodyElement]',
      empty: null,
    });
    expect(JSON.stringify(data)).toBe(before);
  });

  it('hides secrets in errors, their stacks and causes, and copes with circles', () => {
    const error: Error & { self?: unknown } = new CoreWSError({
      message: `No access to https://school.example/?token=${SECRET}`,
      errorcode: 'accessexception',
    });
    error.cause = new Error(`password=${SECRET}`);
    error.self = error;

    const redacted = redact(error);

    expect(JSON.stringify(redacted)).not.toContain(SECRET);
    expect(redacted).toMatchObject({
      name: 'CoreWSError',
      errorcode: 'accessexception',
      message: 'No access to https://school.example/?token=[hidden]',
      self: '[circular]',
    });
  });
});
