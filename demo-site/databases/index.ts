import {
  type AddonModDataContent,
  type AddonModDataEntry,
  type AddonModDataRecord,
  type AddonModDataValue,
  type AddonModDataWrittenContent,
  DATA_SORT,
} from '../../src/activities/data/data.contract.ts';
import type { SiteParams } from '../../src/services/sites/protocol.contract.ts';
import { addComments, countComments } from '../comments/index.ts';
import { attachmentRecords, takeDrafts } from '../core/attachments.ts';
import { contextOf } from '../core/contexts.ts';
import { uploadLimit } from '../core/drafts.ts';
import { fullName } from '../core/people.ts';
import { refuse, requireById } from '../core/refusal.ts';
import { dueIn, onEarlierDay, opensIn } from '../core/school-time.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { newItem, writtenBy } from '../core/written-items.ts';
import { otherUpdates } from '../course-updates/index.ts';
import {
  meetCondition,
  noteView,
  requireActivity,
  requireOpen,
  requireParticipant,
  requireTeacher,
} from '../courses/activities.ts';
import { markup } from '../courses/contents.ts';
import { addModules, coursesOf, teaches } from '../courses/data.ts';
import {
  canEdit,
  changeItem,
  deleteItem,
  itemFiles,
  itemRecord,
  newsOf,
} from '../courses/items.ts';
import { type Call, feature } from '../feature.ts';
import { letRate, ratingsOfItems } from '../ratings/index.ts';
import { searchAreas } from '../search/index.ts';
import { tagItem, tagsOf } from '../tags/index.ts';
import { oddSection } from './odd-databases.ts';
import {
  type Database,
  databases,
  type DataEntry,
  type DataField,
  type SampleEntry,
  samples,
} from './seed.ts';
import { isFound, textOf, toStore, valueIn } from './values.ts';

interface Data {
  entries: DataEntry[];
}

const TAG_AREA = 'mod_data/data_records';

const databaseFeature = feature({
  name: 'databases',

  seed: (site): Data => {
    const modules = databases.map(({ module }) => module);
    addModules(site, modules, oddSection);
    const entries: DataEntry[] = [];
    for (const [databaseid, all] of samples) {
      const database = databases.find(({ id }) => id === databaseid)!;
      all.forEach((sample) => entries.push(seedEntry(site, database, entries.length + 1, sample)));
    }

    return { entries };
  },

  functions: {
    mod_data_get_data: ({ cmid }, call) => recordOf(requireDatabase(call, { cmid }), call),

    mod_data_get_entries: ({ databaseid, groupid, page, perpage, search, sort, order }, call) => {
      const database = requireDatabase(call, { instance: databaseid });
      const inGroup = entriesIn(database, call).filter(
        (entry) => !groupid || !entry.groupid || entry.groupid === groupid,
      );
      const found = search
        ? inGroup.filter((entry) =>
            isFound(authorOf(entry, call), valuesOf(entry, database, call), search),
          )
        : inGroup;
      const isNumber = database.fields.some(({ id, type }) => id === sort && type === 'number');
      const compare = isNumber
        ? (a: string, b: string) => Number(a) - Number(b)
        : new Intl.Collator(call.language, { numeric: true }).compare;
      const direction = order === 'ASC' ? 1 : -1;
      const keyOf = (entry: DataEntry) => sortKey(entry, database, sort, call);
      const entries = found
        .sort((a, b) => direction * (compare(keyOf(a), keyOf(b)) || a.id - b.id))
        .slice(page * perpage, (page + 1) * perpage);

      return {
        entries: entries.map((entry) => entryRecord(entry, database, call)),
        count: found.length,
        countall: inGroup.length,
        ...ratingsOfItems(
          call,
          ratedEntries(database),
          entries.map(({ id }) => id),
        ),
      };
    },

    mod_data_get_entry: ({ entryid }, call) => {
      const { entry, database } = requireEntry(entryid, call);

      return {
        entry: entryRecord(entry, database, call),
        ...ratingsOfItems(call, ratedEntries(database), [entryid]),
      };
    },

    mod_data_view_database: ({ databaseid }, call) =>
      noteView(call, requireDatabase(call, { instance: databaseid }).module),

    mod_data_add_entry: ({ databaseid, groupid, contents, ...base }, call) => {
      const database = requireDatabase(call, { instance: databaseid });
      requireParticipant(call, database.module);
      requireTime(database, call);
      if (!groupsToAdd(database, call).includes(groupid)) {
        refuse('nopermissions');
      }
      const { site, data } = call;
      const entry: DataEntry = {
        ...newItem(data.entries, call, base),
        databaseid,
        groupid,
        approved: !database.approval || isTeacher(database, call),
        ...contentOf(contents, database, call),
      };
      data.entries.push(entry);
      letRate(site, ratedEntries(database), entry);
      meetCondition(call, database.module, 'submit');

      return { entryid: entry.id };
    },

    mod_data_update_entry: ({ entryid, contents, ...base }, call) => {
      const { entry, database } = requireEntry(entryid, call);
      requireTime(database, call);
      changeItem(entry, database.module, base, call, () =>
        contentOf(contents, database, call, entry),
      );

      return { entryid };
    },

    mod_data_delete_entry: ({ entryid }, call) => {
      const { entry, database } = requireEntry(entryid, call);

      return deleteItem(call.data.entries, entry, database.module, call);
    },

    mod_data_approve_entry: ({ entryid, approve }, call) => {
      const { entry, database } = requireEntry(entryid, call);
      requireTeacher(call, database.module);
      entry.approved = approve;

      return { status: true };
    },
  },

  files: {
    mod_data: itemFiles(({ area, itemid }, call) => {
      const { entry, database } = requireEntry(itemid, call);

      return { module: database.module, files: entry.files[Number(area)] };
    }),
  },
});

export default databaseFeature;

otherUpdates['data'] = ({ instance }, { site }) =>
  newsOf(
    'entries',
    databaseFeature.of(site).entries.filter(({ databaseid }) => databaseid === instance),
  );

searchAreas['mod_data-entry'] = (anyCall) => {
  const call = { ...anyCall, data: databaseFeature.of(anyCall.site) };

  return databases.flatMap((database) =>
    entriesIn(database, call).map((entry) => {
      const texts = valuesOf(entry, database, call).map(({ value }) => textOf(value));

      return {
        area: 'mod_data-entry',
        id: entry.id,
        course: database.module.course,
        cmid: database.module.id,
        title: texts[0],
        text: texts.slice(1).join(' '),
        path: addressOf(entry),
        userid: entry.userid,
        time: entry.created,
      };
    }),
  );
};

const addressOf = ({ id, databaseid }: DataEntry) => `/mod/data/view.php?d=${databaseid}&rid=${id}`;

// Who may do what.

function requireDatabase(call: Call, wanted: { cmid: number } | { instance: number }): Database {
  const { instance } = requireActivity(call, 'data', wanted);

  return requireById(databases, instance);
}

function requireEntry(entryid: number, call: Call<Data>): { entry: DataEntry; database: Database } {
  const entry = requireById(call.data.entries, entryid);
  const database = requireDatabase(call, { instance: entry.databaseid });

  return entriesIn(database, call).includes(entry) ? { entry, database } : refuse('invalidrecord');
}

function requireTime(database: Database, call: Call): void {
  if (!isTeacher(database, call)) {
    requireOpen(call, timesOf(database, call));
  }
}

const isTeacher = ({ module }: Database, { site, user }: Call) =>
  teaches(site, user, module.course);

function timesOf({ opensAfter, closesAfter }: Database, { site }: Call) {
  const { began } = coursesOf(site);

  return {
    opens: opensAfter && opensIn(began, opensAfter),
    closes: closesAfter && dueIn(began, closesAfter),
  };
}

/** How many entries the caller still has to add. */
function missing(database: Database, wanted = 0, { data, user }: Call<Data>): number {
  const own = data.entries.filter(
    ({ databaseid, userid }) => databaseid === database.id && userid === user.id,
  );

  return Math.max(0, wanted - own.length);
}

const missingToView = (database: Database, call: Call<Data>) =>
  isTeacher(database, call) ? 0 : missing(database, database.entriestoview, call);

/** What the caller may see. */
function entriesIn(database: Database, call: Call<Data>): DataEntry[] {
  const seesOthers = !missingToView(database, call);

  return call.data.entries.filter(
    (entry) =>
      entry.databaseid === database.id &&
      (canEdit(entry, database.module, call) || (entry.approved && seesOthers)),
  );
}

function groupsToAdd(database: Database, call: Call): number[] {
  const { module } = database;
  if (!module.groups) {
    return [0];
  }

  return coursesOf(call.site)
    .groups.filter(({ courseid }) => courseid === module.course)
    .filter(({ members }) => isTeacher(database, call) || members.includes(call.user.id))
    .map(({ id }) => id);
}

// Entries.

const authorOf = ({ userid }: DataEntry, { site }: Call) => fullName(site.person(userid)!);
const valuesOf = ({ values }: DataEntry, { fields }: Database, { say }: Call) =>
  fields.map((field) => ({ field, value: valueIn(field, values[field.id], say) }));

function sortKey(entry: DataEntry, database: Database, sort: number, call: Call): string {
  const keys: Record<number, () => string> = {
    [DATA_SORT.timeadded]: () => String(entry.created),
    [DATA_SORT.timemodified]: () => String(entry.modified),
    [DATA_SORT.author]: () => authorOf(entry, call),
  };
  const value = valuesOf(entry, database, call).find(({ field }) => field.id === sort)?.value;

  return keys[sort]?.() ?? textOf(value);
}

/** What somebody has filled in. The refusal names each field that is wrong. */
function contentOf(
  contents: SiteParams<'mod_data_add_entry'>['contents'],
  { fields }: Database,
  call: Call<Data>,
  former?: DataEntry,
): Pick<DataEntry, 'values' | 'files'> {
  const values = { ...former?.values };
  const files = { ...former?.files };
  for (const { fieldid, value, draftid } of contents) {
    const field = fields.find(({ id }) => id === fieldid) ?? refuse('invalidparameter');
    values[fieldid] = toStore(field, value);
    if (draftid !== undefined) {
      files[fieldid] = takeDrafts(call, draftid, 1);
    }
  }
  const problems = fields.flatMap((field) => {
    const isThere = ['picture', 'file'].includes(field.type)
      ? files[field.id]?.length
      : textOf(valueIn(field, values[field.id], call.say)).trim();
    const problem = isThere || !field.required ? findProblem(field, contents) : missingText;
    return problem ? [{ name: field.name, problem }] : [];
  });
  if (problems.length) {
    const say = (language: 'en' | 'id') =>
      problems
        .map(({ name, problem }) => [name, problem].map((text) => inLanguage(text, language)))
        .map((parts) => parts.join(': '))
        .join('\n');
    refuse('invalidfields', { en: say('en'), id: say('id') });
  }

  return { values, files };
}

const inLanguage = (text: Text, language: 'en' | 'id') =>
  typeof text === 'string' ? text : text[language];
const missingText = { en: 'This is missing.', id: 'Ini belum diisi.' };
const longest = 1000;

function findProblem(
  { id, type }: DataField,
  contents: AddonModDataWrittenContent[],
): Text | undefined {
  const value: AddonModDataValue = contents.find(({ fieldid }) => fieldid === id)?.value ?? '';
  if (type === 'number' && value !== '' && !(Number(value) >= 0 && Number(value) <= longest * 10)) {
    return {
      en: 'Nothing here is as small or as long as that.',
      id: 'Di sini tidak ada yang sekecil atau sepanjang itu.',
    };
  }

  return type === 'text' && String(value).length > longest
    ? { en: 'This is too long.', id: 'Ini terlalu panjang.' }
    : undefined;
}

// Records.

function recordOf(database: Database, call: Call<Data>): AddonModDataRecord {
  const { module, fields, comments = false, approval = false, assessed = 0, scale = 0 } = database;
  const { opens = 0, closes = 0 } = timesOf(database, call);
  const { say, now } = call;
  const [listtemplateheader, listtemplate, listtemplatefooter] = database.listtemplate ?? [
    '',
    '',
    '',
  ];
  const template = (text: Text = '') =>
    fields.reduce(
      (written, { name }) =>
        typeof name === 'string'
          ? written
          : written.replaceAll(`[[${name.en}]]`, `[[${say(name)}]]`),
      markup(say(text), module.course, call),
    );

  return {
    id: database.id,
    cmid: module.id,
    course: module.course,
    name: say(module.name),
    fields: fields.map(({ id, type, name, description = '', required = false, options }) => ({
      id,
      type,
      name: say(name),
      description: say(description),
      required,
      options: options?.map(say),
    })),
    listtemplateheader: template(listtemplateheader),
    listtemplate: template(listtemplate),
    listtemplatefooter: template(listtemplatefooter),
    singletemplate: template(database.singletemplate),
    csstemplate: database.csstemplate ?? '',
    comments,
    approval,
    canapprove: isTeacher(database, call),
    assessed,
    scale,
    maxbytes: uploadLimit,
    addgroups: groupsToAdd(database, call),
    timeavailable: isTeacher(database, call) || (now >= opens && (!closes || now < closes)),
    timeavailablefrom: opens,
    timeavailableto: closes,
    entrieslefttoview: missingToView(database, call),
    entrieslefttoadd: isTeacher(database, call)
      ? 0
      : missing(database, database.entriestoadd, call),
  };
}

function entryRecord(entry: DataEntry, database: Database, call: Call<Data>): AddonModDataEntry {
  const { site } = call;
  const { module } = database;
  const contextid = contextOf('module', module.id);

  return {
    ...itemRecord(entry, module, call),
    databaseid: database.id,
    groupid: entry.groupid,
    approved: entry.approved,
    commentcount: countComments(site, commentsOn(entry, database)),
    tags: tagsOf(site, TAG_AREA, entry.id),
    contents: valuesOf(entry, database, call).flatMap(({ field, value }): AddonModDataContent[] => {
      const place = { contextid, component: 'mod_data', area: String(field.id), itemid: entry.id };
      const files = attachmentRecords(site, place, entry.files[field.id] ?? []);

      return value === undefined ? [] : [{ fieldid: field.id, value, files }];
    }),
  };
}

const commentsOn = ({ id: itemid }: { id: number }, { module }: Database) => ({
  contextlevel: 'module',
  instanceid: module.id,
  component: 'mod_data',
  itemid,
  area: 'database_entry',
});

/** How people rate the entries of a database. */
const ratedEntries = ({ module, assessed = 0, scale = 0 }: Database) => ({
  cmid: module.id,
  component: 'mod_data',
  ratingarea: 'entry',
  assessed,
  scale,
});

function seedEntry(site: DemoSite, database: Database, id: number, sample: SampleEntry): DataEntry {
  const { by, group = 0, days, files = {}, tags, comments, ratings } = sample;
  const { module, fields } = database;
  const time = onEarlierDay(site.now, days);
  const dates = fields.filter(({ type }) => type === 'date').map((field) => field.id);
  const entry: DataEntry = {
    ...writtenBy(by, time, id),
    databaseid: database.id,
    groupid: group,
    approved: !sample.unapproved,
    values: {
      ...sample.values,
      ...Object.fromEntries(
        dates.map((field) => [field, new Date(time * 1000).toLocaleDateString('sv')]),
      ),
    },
    files: Object.fromEntries(
      Object.entries(files).map(([field, file]) => [field, [{ ...file!, modified: time }]]),
    ),
  };
  letRate(site, ratedEntries(database), entry, ratings);
  if (tags) {
    tagItem(site, tags, {
      area: TAG_AREA,
      itemid: id,
      course: module.course,
      cmid: module.id,
      heading: sample.values[fields[0].id] as Text,
      path: addressOf(entry),
      userid: by,
    });
  }
  addComments(site, commentsOn(entry, database), time, comments);

  return entry;
}
