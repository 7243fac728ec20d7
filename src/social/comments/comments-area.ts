import type { CoreCommentsAreaParams } from './comments.contract';

/** The comments on one item, such as an entry of a blog. Functions take these five values in this order. */
export type CoreCommentsAreaKey = [
  contextLevel: string,
  instanceId: number,
  component: string,
  itemId: number,
  area: string,
];

/** The area as events name it. */
export interface CoreCommentsArea {
  contextLevel: string;
  instanceId: number;
  component: string;
  itemId: number;
  area: string;
}

export function toArea(key: CoreCommentsAreaKey): CoreCommentsArea {
  const [contextLevel, instanceId, component, itemId, area] = key;

  return { contextLevel, instanceId, component, itemId, area };
}

export function isArea(area: CoreCommentsArea, key: CoreCommentsAreaKey): boolean {
  const { contextLevel, instanceId, component, itemId } = area;

  return (
    JSON.stringify([contextLevel, instanceId, component, itemId, area.area]) === JSON.stringify(key)
  );
}

/** The area as the site names it. */
export function toParams(key: CoreCommentsAreaKey): CoreCommentsAreaParams {
  const [contextlevel, instanceid, component, itemid, area] = key;

  return { contextlevel, instanceid, component, itemid, area };
}

/** Under which the comments on an item are stored. */
export const cacheKeyOf = (key: CoreCommentsAreaKey) => `CoreComments:${JSON.stringify(key)}`;
