import type {
  AddonModAssignOwnData,
  AddonModAssignPluginData,
} from '../../src/activities/assign/assign.contract.ts';
import type { Text } from '../core/text.ts';

/** The site's side of a kind of work or feedback with data of its own. */
interface OwnKind {
  /** What people begin with. */
  blank: AddonModAssignOwnData;
  /** Answers what to keep of what was sent, or refuses it. */
  take(data: AddonModAssignOwnData): AddonModAssignOwnData;
}

/** What was given of such kinds, by their types. */
export type OwnData = Record<string, AddonModAssignOwnData>;
type Kinds = { type: string; name: Text }[];

/** By their types. Those in `siteplugins/` add themselves. */
export const ownKinds: Partial<Record<string, OwnKind>> = {};

/** For the record of a kind. */
export const ownDataOf = (type: string, own: OwnData = {}) =>
  ownKinds[type] && { data: own[type] ?? ownKinds[type].blank };

/** What isn't sent stays as it was. */
export function takeOwnData(kinds: Kinds, sent: AddonModAssignPluginData, former?: OwnData) {
  const own = { ...former };
  for (const { type } of kinds) {
    const data = sent[`${type}_data`] as AddonModAssignOwnData | undefined;
    if (data && ownKinds[type]) {
      own[type] = ownKinds[type].take(data);
    }
  }

  return own;
}
