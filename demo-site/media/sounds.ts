/**
 * Synthesises a tune as an uncompressed mono WAV, giving half a second to each note and putting a
 * 44-byte header before the samples.
 */
const rate = 8000;
const secondsPerNote = 0.5;

/** Plays notes, given in Hz, on something like a metal bar; 8-bit WAV. */
export function playNotes(notes: number[]): Uint8Array {
  const length = Math.round(rate * secondsPerNote) * notes.length;
  const samples = Uint8Array.from({ length }, (_, index) => {
    const time = index / rate;
    const note = notes[Math.floor(time / secondsPerNote)];
    const since = time % secondsPerNote;
    const wave =
      Math.sin(2 * Math.PI * note * since) + 0.4 * Math.sin(2 * Math.PI * note * 2.76 * since);
    // The wave stays within 1.4 either way, so samples lie between 16 and 240 and fit a byte
    // without wrapping.
    return 128 + 80 * wave * Math.exp(-5 * since);
  });
  const header = Buffer.alloc(44);
  header.write('RIFF', 0);
  // The RIFF size leaves out its own first 8 bytes.
  header.writeUInt32LE(36 + length, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(rate, 24);
  header.writeUInt32LE(rate, 28);
  header.writeUInt16LE(1, 32);
  header.writeUInt16LE(8, 34);
  header.write('data', 36);
  header.writeUInt32LE(length, 40);
  return Buffer.concat([header, samples]);
}
