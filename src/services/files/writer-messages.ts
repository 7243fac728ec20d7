/** What follows on the port of a file. Each is answered, so that few pieces are on their way at a time. */
export type WriterPiece = Uint8Array | 'end' | 'give up';

export interface WriterAnswer {
  error?: { name: string; message: string };
}
