/** For each icon library: its sets, and the prefixes that names of a set begin with. */
export type IconsPrefixes = Record<string, Record<string, string[]>>;

/** The picture of an icon: "fas-trash" lies in `assets/icons/font-awesome/solid/trash.svg`. */
export function iconPicture(name: string, iconsPrefixes: IconsPrefixes): string {
  const prefix = name.split('-', 1)[0];

  for (const [library, sets] of Object.entries(iconsPrefixes)) {
    for (const [set, prefixes] of Object.entries(sets)) {
      if (prefixes.includes(prefix)) {
        return `assets/icons/${library}/${set}/${name.slice(prefix.length + 1)}.svg`;
      }
    }
  }

  return `assets/icons/ionicons/${name}.svg`;
}

/** The markup of pictures that are in memory, by their paths. */
export const loadedPictures = new Map<string, string>();
/** The paths of those that screens have wanted. */
export const askedPictures = new Set<string>();

/** Lets `<ion-icon name="...">` find all pictures by their names, so that nobody has to list them. */
export function addIconPictures(iconsPrefixes: IconsPrefixes): void {
  const shared = window as { Ionicons?: { map?: Map<string, string> } };
  const pictures = ((shared.Ionicons ??= {}).map ??= new Map());
  const registered = pictures.get.bind(pictures);

  pictures.get = (name) => registered(name) ?? addressOf(iconPicture(name, iconsPrefixes));
}

function addressOf(path: string): string {
  const markup = loadedPictures.get(path);
  askedPictures.add(path);

  return markup ? `data:image/svg+xml;utf8,${markup}` : path;
}
