import { Translate } from '@/services/lang/translate';
import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { type CoreItemWithReactions, CoreReactionsComponent } from '@/social/reactions/reactions';
import { CoreItemStateComponent } from '@/ui/not-sent/item-state';
import type { TemplatePart } from '@/ui/safe-template/fill-template';
import type { TemplateList } from '@/ui/safe-template/template-list';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { AddonModDataField, AddonModDataRecord } from '../data.contract';
import { isFilled } from '../fields/field-kind';
import { AddonModDataFieldsDelegate } from '../fields/kinds';
import { reactionsTo } from '../reactions';
import { titleOf } from '../search/find';
import type { AddonModDataShownEntry } from '../shown-entry';
import { type AddonModDataAction, AddonModDataActionComponent } from './action';
import { listTemplate, singleTemplate } from './default-templates';

/** Entries as one text, or one by one, with what stands at their marks. */
export interface AddonModDataLayout<Text = string> {
  text: Text;
  parts: Record<string, TemplatePart>;
}

export type AddonModDataAct = (action: AddonModDataAction, entry: AddonModDataShownEntry) => void;

/** `[[Length]]`, `[[Length [cm]]]` and `##edit##`. */
const MARK = /\[\[([^[\]](?:[^[\]]|\[[^[\]]*\])*)\]\]|##(\w+)##/g;

/** Puts the entries of a list into the layout that their teacher has made, or into ours. */
export function layOutList(
  database: AddonModDataRecord,
  entries: AddonModDataShownEntry[],
  act: AddonModDataAct,
): AddonModDataLayout<TemplateList> {
  const { listtemplate, listtemplateheader, listtemplatefooter, fields } = database;
  const laidOut = entries.map((entry) =>
    layOut(listtemplate || listTemplate(fields), database, entry, act),
  );

  return {
    text: {
      before: listtemplateheader,
      items: laidOut.map(({ text }) => text),
      after: listtemplatefooter,
    },
    parts: Object.assign({}, ...laidOut.map(({ parts }) => parts)),
  };
}

/** The same for an entry by itself. Its screen says above it that it will be deleted. */
export const layOutEntry = (
  database: AddonModDataRecord,
  entry: AddonModDataShownEntry,
  act: AddonModDataAct,
): AddonModDataLayout =>
  layOut(
    database.singletemplate || singleTemplate(database.fields),
    database,
    { ...entry, deletion: undefined },
    act,
  );

/** Each entry's marks get names of their own, so that many fit into one text. */
function layOut(
  template: string,
  database: AddonModDataRecord,
  entry: AddonModDataShownEntry,
  act: AddonModDataAct,
): AddonModDataLayout {
  const parts: AddonModDataLayout['parts'] = {};
  const others = otherParts(database, entry, act);
  const place = (name: string | number, part: TemplatePart) => {
    const mark = `[[${entry.id}:${name}]]`;
    parts[mark] = part;

    return mark;
  };
  // What isn't sent yet says so beside the first text of the entry.
  let note =
    (entry.unsent ?? entry.deletion) &&
    place('unsent', { component: CoreItemStateComponent, data: { of: entry } });
  const text = template.replace(
    MARK,
    (mark, written: string | undefined, other: string | undefined, offset: number) => {
      if (other) {
        return place(other, Object.hasOwn(others, other) ? others[other]() : '');
      }
      const name = CoreText.decodeHTMLEntities(written!).trim();
      const field = database.fields.find((one) => one.name === name || `#${one.id}` === name);
      if (!field) {
        return mark;
      }
      const own = place(field.id, partOf(field, database, entry));
      const isInTag = template.lastIndexOf('<', offset) > template.lastIndexOf('>', offset);
      if (!note || isInTag || AddonModDataFieldsDelegate.getKind(field.type)?.hasFiles) {
        return own;
      }
      const noted = `${note} ${own}`;
      note = undefined;

      return noted;
    },
  );

  return { text: (note ?? '') + text, parts };
}

function partOf(
  field: AddonModDataField,
  database: AddonModDataRecord,
  { contents }: AddonModDataShownEntry,
): TemplatePart {
  const kind = AddonModDataFieldsDelegate.getKind(field.type);
  const content = contents.find(({ fieldid }) => fieldid === field.id);

  return kind && content && isFilled(kind, content)
    ? (kind.show?.(content, database) ?? kind.textOf(content.value))
    : '';
}

/** What else a layout can have, by its mark. */
function otherParts(
  database: AddonModDataRecord,
  entry: AddonModDataShownEntry,
  act: AddonModDataAct,
): Record<string, () => TemplatePart> {
  const { id, approved, canedit, userid, userfullname, userpictureurl } = entry;
  const isOnSite = id > 0;
  const needsApproval = database.approval && !approved;
  const action = (name: AddonModDataAction, isPossible = true) => ({
    [name]: () =>
      isPossible
        ? {
            component: AddonModDataActionComponent,
            data: {
              action: name,
              entry: titleOf(entry.contents, database.fields),
              pressed: () => act(name, entry),
            },
          }
        : '',
  });
  const reaction = (...names: (keyof CoreItemWithReactions)[]) => {
    const {
      id: itemId,
      userId,
      instanceId,
      courseId,
      component,
      ...all
    } = reactionsTo(database, entry);
    const wanted = Object.fromEntries(names.map((name) => [name, all[name as keyof typeof all]]));
    const to = { id: itemId, userId, instanceId, courseId, component, ...wanted };

    return isOnSite ? { component: CoreReactionsComponent, data: { to } } : '';
  };
  const date = (seconds: number) => () =>
    CoreTimeUtils.userDate(seconds * 1000, 'core.strftimedatetimeshort');

  return {
    ...action('more'),
    ...action('edit', canedit),
    ...action('delete', canedit),
    ...action('approve', isOnSite && database.canapprove && needsApproval),
    ...action('disapprove', isOnSite && database.canapprove && database.approval && approved),
    comments: () => reaction('commentArea', 'commentCount'),
    rating: () => reaction('rating'),
    tags: () => reaction('tags'),
    user: () => userfullname,
    userpicture: () => ({
      component: CoreUserAvatarComponent,
      data: { user: { userid, userfullname, userpictureurl }, courseId: database.course },
    }),
    timeadded: date(entry.timecreated),
    timemodified: date(entry.timemodified),
    approvalstatus: () => (needsApproval ? Translate.instant('addon.mod_data.notapproved') : ''),
    id: () => (isOnSite ? id : ''),
    // Leads to the entry from any link that a teacher makes.
    moreurl: () => `mod/data/view.php?d=${database.id}&rid=${id}`,
  };
}
