import type { AddonModGlossaryEntry } from '../../src/activities/glossary/glossary.contract.ts';
import { contextOf, idOfContext } from '../core/contexts.ts';
import { attachmentRecords, takeDrafts } from '../core/attachments.ts';
import { uploadLimit } from '../core/drafts.ts';
import { fullName } from '../core/people.ts';
import { pictureUrl } from '../core/pictures.ts';
import { refuse } from '../core/refusal.ts';
import { meetCondition, requireActivity, requireParticipant } from '../courses/activities.ts';
import { addModule, teaches } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import type { Module } from '../courses/seed.ts';
import {
  glossaries,
  glossaryModules,
  seedEntries,
  type Glossary,
  type GlossaryEntry,
} from './seed.ts';
import { addComment } from '../comments/index.ts';
import { letRate, ratingsOfItems } from '../ratings/index.ts';
import { tagItem, tagsOf } from '../tags/index.ts';

interface Data {
  entries: GlossaryEntry[];
}

interface Written {
  concept: string;
  definition: string;
  aliases: string[];
  categoryid: number;
  attachmentsid?: number;
}

const TAG_AREA = 'mod_glossary/glossary_entries';

export default feature({
  name: 'glossaries',

  seed: (site): Data => {
    glossaryModules.forEach((module) => addModule(site, structuredClone(module)));
    const entries = seedEntries(site.now);
    for (const entry of entries) {
      const glossary = glossaries.find(({ id }) => id === entry.glossaryid)!;
      letRate(site, ratedEntries(glossary), entry, entry.id === 2 ? { 3: 5, 6: 4 } : {});
    }
    tagItem(site, ['mangrove', 'laut'], {
      area: TAG_AREA,
      itemid: 1,
      course: 2,
      cmid: 1500,
      heading: entries[0].concept,
      path: '/mod/glossary/showentry.php?eid=1',
      userid: entries[0].userid,
    });
    const place = { contextlevel: 'module', instanceid: 1500, component: 'mod_glossary' };
    addComment(
      site,
      { ...place, itemid: 1, area: 'glossary_entry' },
      {
        userid: 5,
        text: { en: 'They look like legs!', id: 'Seperti kaki!' },
        time: site.now - 3600,
      },
    );
    return { entries };
  },

  functions: {
    mod_glossary_get_glossary: ({ cmid }, call) => {
      const module = requireActivity(call, 'glossary', { cmid });
      const glossary = glossaryOf(module);
      const { id, canadd, allowcomments, maxattachments, assessed, scale } = glossary;
      const entries = call.data.entries.filter(
        (entry) => entry.glossaryid === id && canSee(entry, module, call),
      );
      const ids = entries.map((entry) => entry.id);
      return {
        id,
        cmid,
        course: module.course,
        name: call.say(module.name),
        canadd: canadd || teaches(call.site, call.user, module.course),
        allowcomments,
        maxbytes: uploadLimit,
        maxattachments,
        categories: glossary.categories.map((each) => ({ ...each, name: call.say(each.name) })),
        assessed,
        scale,
        ...ratingsOfItems(call, ratedEntries(glossary), ids),
        entries: entries.map((entry) => entryRecord(entry, module, call)),
      };
    },

    mod_glossary_get_entry: ({ entryid }, call) => {
      const { entry, module } = requireEntry(entryid, call);
      return { entry: entryRecord(entry, module, call) };
    },

    mod_glossary_view_glossary: ({ glossaryid }, call) => {
      meetCondition(call, requireActivity(call, 'glossary', { instance: glossaryid }), 'view');
      return { status: true };
    },

    mod_glossary_view_entry: ({ entryid }, call) => {
      requireEntry(entryid, call);
      return { status: true };
    },

    mod_glossary_add_entry: ({ glossaryid, ...written }, call) => {
      const module = requireActivity(call, 'glossary', { instance: glossaryid });
      requireParticipant(call, module);
      const { site, user, now, data } = call;
      const glossary = glossaryOf(module);
      const isTeacher = teaches(site, user, module.course);
      if (!glossary.canadd && !isTeacher) {
        refuse('nopermissions');
      }
      const entry: GlossaryEntry = {
        id: 1 + Math.max(0, ...data.entries.map(({ id }) => id)),
        glossaryid,
        userid: user.id,
        created: now,
        modified: now,
        approved: !glossary.needsApproval || isTeacher,
        attachments: [],
        ...contentOf(written, glossary, call),
      };
      data.entries.push(entry);
      letRate(site, ratedEntries(glossary), entry);
      meetCondition(call, module, 'submit');
      return { entryid: entry.id };
    },

    mod_glossary_update_entry: ({ entryid, ...written }, call) => {
      const { entry, module } = requireEntry(entryid, call);
      if (!canEdit(entry, module, call)) {
        refuse('nopermissions');
      }
      Object.assign(entry, contentOf(written, glossaryOf(module), call), { modified: call.now });
      return { status: true };
    },
  },

  files: {
    mod_glossary: ({ contextid, itemid, path, user }, call) => {
      if (!user) {
        return undefined;
      }
      const { entry, module } = requireEntry(itemid, { ...call, user });
      return module.id === idOfContext('module', contextid)
        ? entry.attachments.find(({ filename }) => filename === path)
        : undefined;
    },
  },
});

const glossaryOf = ({ instance }: Module): Glossary =>
  glossaries.find(({ id }) => id === instance) ?? refuse('invalidrecord');

function requireEntry(entryid: number, call: Call<Data>): { entry: GlossaryEntry; module: Module } {
  const entry = call.data.entries.find(({ id }) => id === entryid) ?? refuse('invalidrecord');
  const module = requireActivity(call, 'glossary', { instance: entry.glossaryid });
  return canSee(entry, module, call) ? { entry, module } : refuse('invalidrecord');
}

const canEdit = ({ userid }: GlossaryEntry, { course }: Module, { site, user }: Call) =>
  userid === user.id || teaches(site, user, course);
const canSee = (entry: GlossaryEntry, module: Module, call: Call) =>
  entry.approved || canEdit(entry, module, call);

function contentOf(written: Written, glossary: Glossary, call: Call) {
  const { concept, definition, aliases, categoryid, attachmentsid } = written;
  const isKnown = !categoryid || glossary.categories.some(({ id }) => id === categoryid);
  if (!concept.trim() || !definition.trim() || !isKnown) {
    refuse('invalidparameter');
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
  module: Module,
  call: Call<Data>,
): AddonModGlossaryEntry {
  const { site, say } = call;
  const author = site.person(entry.userid)!;
  const contextid = contextOf('module', module.id);
  const file = { contextid, component: 'mod_glossary', area: 'attachment', itemid: entry.id };
  return {
    id: entry.id,
    glossaryid: entry.glossaryid,
    concept: say(entry.concept),
    definition: say(entry.definition),
    aliases: entry.aliases,
    categoryid: entry.categoryid,
    userid: author.id,
    userfullname: fullName(author),
    userpictureurl: pictureUrl(site, author),
    timecreated: Math.floor(entry.created),
    timemodified: Math.floor(entry.modified),
    approved: entry.approved,
    attachments: attachmentRecords(site, file, entry.attachments),
    tags: tagsOf(site, TAG_AREA, entry.id),
    canedit: canEdit(entry, module, call),
  };
}

/** How people rate the entries of a glossary. */
const ratedEntries = ({ id, assessed, scale }: Glossary) => ({
  cmid: glossaryModules.find(({ instance }) => instance === id)!.id,
  component: 'mod_glossary',
  ratingarea: 'entry',
  assessed,
  scale,
});
