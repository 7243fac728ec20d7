/**
 * Browsers take long for each file that they write, so small downloads that come together lie in one file, a pack. Their
 * paths tell where: `sites/<id>/pool/packs/<pack>/<from>-<to>/<name>` are these bytes of the pack. When most of a pack
 * isn't used any more, the others get files of their own beside it, called `<pack>.<from>-<to>`. Their paths stay.
 * The service worker knows this too.
 */
export interface PackedFile {
  /** The path of the pack. */
  pack: string;
  from: number;
  to: number;
  name: string;
  /** Where the file lies when the pack is gone. */
  ownPath: string;
}

/** Where the file at a path lies; nothing when it isn't packed. */
export function findPackedFile(path: string): PackedFile | undefined {
  const [, pack, from, to, name] =
    /^(sites\/[^/]+\/pool\/packs\/[^/]+)\/(\d+)-(\d+)\/([^/]+)$/.exec(path) ?? [];

  return pack
    ? { pack, from: Number(from), to: Number(to), name, ownPath: `${pack}.${from}-${to}` }
    : undefined;
}
