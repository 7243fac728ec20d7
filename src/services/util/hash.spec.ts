import { createHash } from 'node:crypto';

import { hashAsciiStr } from './hash';

describe('hashAsciiStr', () => {
  it.each([
    ['', 'd41d8cd98f00b204e9800998ecf8427e'],
    ['a', '0cc175b9c0f1b6a831c399e269772661'],
    ['message digest', 'f96b697d7cb7938d525a2f31aaf161d0'],
    ['1234567890'.repeat(8), '57edf4a22be3c955ac49da2e2107b67a'],
  ])('gives the standard digest of "%s"', (text, digest) => {
    expect(hashAsciiStr(text)).toBe(digest);
  });

  it('agrees with the server on texts of every length around a block, and beyond ASCII', () => {
    for (let length = 50; length < 130; length++) {
      const text = 'é' + 'x'.repeat(length);
      expect(hashAsciiStr(text)).toBe(createHash('md5').update(text).digest('hex'));
    }
  });
});
