const SHIFTS = [
  [7, 12, 17, 22],
  [5, 9, 14, 20],
  [4, 11, 16, 23],
  [6, 10, 15, 21],
];
const SINES = Array.from({ length: 64 }, (_, step) =>
  Math.floor(Math.abs(Math.sin(step + 1)) * 2 ** 32),
);

/**
 * The MD5 digest of a text as 32 hexadecimal digits, the same that sites compute (they read texts as UTF-8).
 * It names things; it protects nothing.
 */
export function hashAsciiStr(text: string): string {
  const state = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476];
  const blocks = padToBlocks(new TextEncoder().encode(text));

  for (let start = 0; start < blocks.byteLength; start += 64) {
    addBlock(state, blocks, start);
  }

  const digest = new DataView(new ArrayBuffer(16));
  state.forEach((word, index) => digest.setUint32(index * 4, word, true));

  return Array.from(new Uint8Array(digest.buffer), (byte) =>
    byte.toString(16).padStart(2, '0'),
  ).join('');
}

/** Blocks of 64 bytes: the message, a closing bit, zeros, and the length in bits. */
function padToBlocks(message: Uint8Array): DataView {
  const blocks = new Uint8Array(Math.ceil((message.length + 9) / 64) * 64);
  blocks.set(message);
  blocks[message.length] = 0x80;

  const view = new DataView(blocks.buffer);
  view.setBigUint64(blocks.length - 8, BigInt(message.length) * 8n, true);

  return view;
}

function addBlock(state: number[], blocks: DataView, start: number): void {
  let [a, b, c, d] = state;

  for (let step = 0; step < 64; step++) {
    const round = step >> 4;
    const word = blocks.getUint32(start + wordOf(round, step) * 4, true);
    const sum = (a + mix(round, b, c, d) + SINES[step] + word) | 0;
    const shift = SHIFTS[round][step % 4];

    a = d;
    d = c;
    c = b;
    b = (b + ((sum << shift) | (sum >>> (32 - shift)))) | 0;
  }

  [a, b, c, d].forEach((value, index) => (state[index] = (state[index] + value) | 0));
}

// Not as lists that are made anew in each step: lists of files have thousands of names.

function mix(round: number, b: number, c: number, d: number): number {
  switch (round) {
    case 0:
      return (b & c) | (~b & d);
    case 1:
      return (d & b) | (~d & c);
    case 2:
      return b ^ c ^ d;
    default:
      return c ^ (b | ~d);
  }
}

function wordOf(round: number, step: number): number {
  switch (round) {
    case 0:
      return step;
    case 1:
      return (5 * step + 1) % 16;
    case 2:
      return (3 * step + 5) % 16;
    default:
      return (7 * step) % 16;
  }
}
