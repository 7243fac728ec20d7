/** Names a new item until the site has it. */
export const newItemId = (): string => crypto.randomUUID();

/** The site's id of an item; nothing for a new one. What people change in it waits under the item's own id. */
export const siteIdOf = (id: string): number | undefined =>
  Number(id) > 0 ? Number(id) : undefined;
