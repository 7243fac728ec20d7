import type { AddonModGlossaryEntry } from '../../src/activities/glossary/glossary.contract.ts';
import type { SiteParams } from '../../src/services/sites/protocol.contract.ts';
import { addComments } from '../comments/index.ts';
import { attachmentRecords, takeDrafts } from '../core/attachments.ts';
import { contextOf } from '../core/contexts.ts';
import { uploadLimit } from '../core/drafts.ts';
import { refuse, requireById } from '../core/refusal.ts';
import { onEarlierDay } from '../core/school-time.ts';
import type { DemoSite } from '../core/site.ts';
import { newItem, writtenBy } from '../core/written-items.ts';
import { otherUpdates } from '../course-updates/index.ts';
import {
  activityRecord,
  meetCondition,
  noteView,
  requireActivity,
  requireParticipant,
} from '../courses/activities.ts';
import { markup } from '../courses/contents.ts';
import { addModule, coursesOf, enrol, teaches } from '../courses/data.ts';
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
import { guestCourse } from './guest-words.ts';
import { riverPage } from './river-words.ts';
import {
  glossaries,
  type Glossary,
  type GlossaryEntry,
  type SampleEntry,
  samples,
} from './seed.ts';

interface Data {
  entries: GlossaryEntry[];
}

const TAG_AREA = 'mod_glossary/glossary_entries';

const glossaryFeature = feature({
  name: 'glossaries',

  seed: (site): Data => {
    const { courses, enrolments } = coursesOf(site);
    courses.push(structuredClone(guestCourse));
    enrolments.push(
      enrol(guestCourse.id, 3, 'teacher', site.now),
      enrol(guestCourse.id, 4, 'student', site.now),
    );
    [riverPage, ...glossaries.map(({ module }) => module)].forEach((module) =>
      addModule(site, structuredClone(module)),
    );
    const entries: GlossaryEntry[] = [];
    for (const { glossary, entries: all } of samples) {
      all.forEach((sample) => entries.push(seedEntry(site, glossary, entries.length + 1, sample)));
    }

    return { entries };
  },

  functions: {
    mod_glossary_get_glossary: ({ cmid }, call) => {
      const glossary = requireGlossary(call, { cmid });
      const { module, categories, allowcomments, maxattachments, assessed, scale } = glossary;
      const entries = entriesIn(glossary, call);
      const ids = entries.map(({ id }) => id);

      return {
        ...activityRecord(module, call),
        canadd: glossary.canadd || isTeacher(glossary, call),
        approval: needsApproval(glossary, call),
        allowcomments,
        maxbytes: uploadLimit,
        maxattachments,
        categories: categories.map(({ id, name }) => ({ id, name: call.say(name) })),
        assessed,
        scale,
        ...ratingsOfItems(call, ratedEntries(glossary), ids),
        entries: entries.map((entry) => entryRecord(entry, glossary, call)),
      };
    },

    mod_glossary_get_entry: ({ entryid }, call) => {
      const { entry, glossary } = requireEntry(entryid, call);

      return { entry: entryRecord(entry, glossary, call) };
    },

    mod_glossary_view_glossary: ({ glossaryid }, call) =>
      noteView(call, requireGlossary(call, { instance: glossaryid }).module),

    mod_glossary_view_entry: ({ entryid }, call) => {
      requireEntry(entryid, call);

      return { status: true };
    },

    mod_glossary_add_entry: ({ glossaryid, ...written }, call) => {
      const glossary = requireGlossary(call, { instance: glossaryid });
      requireParticipant(call, glossary.module);
      if (!glossary.canadd && !isTeacher(glossary, call)) {
        refuse('nopermissions');
      }
      const { site, data } = call;
      const entry: GlossaryEntry = {
        ...newItem(data.entries, call, written),
        glossaryid,
        approved: !needsApproval(glossary, call),
        attachments: [],
        ...contentOf(written, glossary, call),
      };
      data.entries.push(entry);
      letRate(site, ratedEntries(glossary), entry);
      meetCondition(call, glossary.module, 'submit');

      return { entryid: entry.id };
    },

    mod_glossary_update_entry: ({ entryid, ...written }, call) => {
      const { entry, glossary } = requireEntry(entryid, call);
      changeItem(entry, glossary.module, written, call, () =>
        contentOf(written, glossary, call, entry),
      );

      return { entryid };
    },

    mod_glossary_delete_entry: ({ entryid }, call) => {
      const { entry, glossary } = requireEntry(entryid, call);

      return deleteItem(call.data.entries, entry, glossary.module, call);
    },
  },

  files: {
    mod_glossary: itemFiles(({ itemid }, call) => {
      const { entry, glossary } = requireEntry(itemid, call);

      return { module: glossary.module, files: entry.attachments };
    }),
  },
});

export default glossaryFeature;

otherUpdates['glossary'] = ({ instance }, { site }) =>
  newsOf(
    'entries',
    glossaryFeature.of(site).entries.filter(({ glossaryid }) => glossaryid === instance),
  );

searchAreas['mod_glossary-entry'] = (anyCall) => {
  const call = { ...anyCall, data: glossaryFeature.of(anyCall.site) };

  return glossaries.flatMap((glossary) =>
    entriesIn(glossary, call).map((entry) => ({
      area: 'mod_glossary-entry',
      id: entry.id,
      course: glossary.module.course,
      cmid: glossary.module.id,
      title: entry.concept,
      text: entry.definition,
      path: addressOf(entry.id),
      userid: entry.userid,
      time: entry.created,
    })),
  );
};

const addressOf = (id: number) => `/mod/glossary/showentry.php?eid=${id}`;

function requireGlossary(call: Call, wanted: { cmid: number } | { instance: number }): Glossary {
  const { instance } = requireActivity(call, 'glossary', wanted);

  return requireById(glossaries, instance);
}

function requireEntry(
  entryid: number,
  call: Call<Data>,
): { entry: GlossaryEntry; glossary: Glossary } {
  const entry = requireById(call.data.entries, entryid);
  const glossary = requireGlossary(call, { instance: entry.glossaryid });

  return canSee(entry, glossary, call) ? { entry, glossary } : refuse('invalidrecord');
}

const isTeacher = ({ module }: Glossary, { site, user }: Call) =>
  teaches(site, user, module.course);
const needsApproval = (glossary: Glossary, call: Call) =>
  glossary.needsApproval && !isTeacher(glossary, call);
const canSee = (entry: GlossaryEntry, glossary: Glossary, call: Call) =>
  entry.approved || canEdit(entry, glossary.module, call);
const entriesIn = (glossary: Glossary, call: Call<Data>) =>
  call.data.entries.filter(
    (entry) => entry.glossaryid === glossary.id && canSee(entry, glossary, call),
  );

/** What somebody has written. No two entries explain the same word. */
function contentOf(
  {
    concept,
    definition,
    aliases,
    categoryid,
    attachmentsid,
  }: Omit<SiteParams<'mod_glossary_update_entry'>, 'entryid' | 'glossaryid'>,
  glossary: Glossary,
  call: Call<Data>,
  former?: GlossaryEntry,
) {
  const isKnown = !categoryid || glossary.categories.some(({ id }) => id === categoryid);
  if (!concept.trim() || !definition.trim() || !isKnown) {
    refuse('invalidparameter');
  }
  const plain = (word: string) => word.trim().toLowerCase();
  const isThere = call.data.entries.some(
    (entry) =>
      entry !== former &&
      entry.glossaryid === glossary.id &&
      plain(call.say(entry.concept)) === plain(concept),
  );
  if (isThere) {
    refuse('conceptexists', {
      en: `“${concept}” is in the glossary already.`,
      id: `“${concept}” sudah ada di glosarium.`,
    });
  }

  return {
    concept,
    definition,
    aliases,
    categoryid,
    ...(attachmentsid !== undefined && {
      attachments: takeDrafts(call, attachmentsid, glossary.maxattachments),
    }),
  };
}

function entryRecord(
  entry: GlossaryEntry,
  glossary: Glossary,
  call: Call<Data>,
): AddonModGlossaryEntry {
  const { site, say } = call;
  const contextid = contextOf('module', glossary.module.id);
  const place = { contextid, component: 'mod_glossary', area: 'attachment', itemid: entry.id };

  return {
    ...itemRecord(entry, glossary.module, call),
    glossaryid: entry.glossaryid,
    concept: say(entry.concept),
    definition: markup(entry.definition, glossary.module.course, call),
    aliases: entry.aliases,
    categoryid: entry.categoryid,
    approved: entry.approved,
    attachments: attachmentRecords(site, place, entry.attachments),
    tags: tagsOf(site, TAG_AREA, entry.id),
  };
}

/** How people rate the entries of a glossary. */
const ratedEntries = ({ module, assessed, scale }: Glossary) => ({
  cmid: module.id,
  component: 'mod_glossary',
  ratingarea: 'entry',
  assessed,
  scale,
});

function seedEntry(
  site: DemoSite,
  glossary: Glossary,
  id: number,
  sample: SampleEntry,
): GlossaryEntry {
  const { by, days, word, means, also = [], tags, comments, files = [] } = sample;
  const { module } = glossary;
  const time = onEarlierDay(site.now, days);
  const entry: GlossaryEntry = {
    ...writtenBy(by, time, id),
    glossaryid: glossary.id,
    concept: word,
    definition: means,
    aliases: also,
    categoryid: sample.category ?? 0,
    approved: !sample.unapproved,
    attachments: files.map((file) => ({ ...file, modified: time })),
  };
  letRate(site, ratedEntries(glossary), entry, sample.ratings);
  if (tags) {
    tagItem(site, tags, {
      area: TAG_AREA,
      itemid: id,
      course: module.course,
      cmid: module.id,
      heading: word,
      path: addressOf(id),
      userid: by,
    });
  }
  addComments(
    site,
    {
      contextlevel: 'module',
      instanceid: module.id,
      component: 'mod_glossary',
      itemid: id,
      area: 'glossary_entry',
    },
    time,
    comments,
  );

  return entry;
}
