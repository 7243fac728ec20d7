/*
 * Turns a course's stored sections, modules and files into the records that answers carry, and
 * produces the content of those files. Sections lead to their modules and to the sections nested
 * in them, and a module leads to its contents, dates and completion. What the caller may not open
 * yet still gets a record, but without its contents. Records are worked out afresh for each call
 * from the site's course data, the caller and the time. `otherContents` and `moduleExtras` are
 * shared tables, so an entry must be in place before a module of its type is asked for.
 */
import type {
  CoreCourseModuleCompletionRecord,
  CoreCourseModuleFile,
  CoreCourseModuleRecord,
  CoreCourseSectionRecord,
} from '../../src/services/course/course.contract.ts';
import { readFileSync } from 'node:fs';
import { contextOf } from '../core/contexts.ts';
import { fileUrl, mimetypeOf, type FileAnswer } from '../core/files.ts';
import { phpText } from '../core/php-text.ts';
import { refuse } from '../core/refusal.ts';
import { dueIn, opensIn } from '../core/school-time.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import type { Call, OpenCall } from '../feature.ts';
import type { Course, Module, ModuleFile } from './seed.ts';
import { moduleTypes } from './module-types.ts';
import { printPages } from '../media/documents.ts';
import { pictures } from '../media/pictures.ts';
import { playNotes } from '../media/sounds.ts';
import { coursesOf, enrolmentOf, requireCourse, teaches, preparedAt } from './data.ts';

/** Types of modules whose contents aren't only files add theirs here. */
export const otherContents: Record<string, (module: Module, call: Call) => CoreCourseModuleFile[]> =
  {};

/** Types of modules that tell more about themselves in courses add it here. */
export const moduleExtras: Record<
  string,
  (module: Module, call: Call) => Partial<CoreCourseModuleRecord>
> = {};

/** The sections that the caller may know of, with what is in them. */
export function sectionRecords(
  course: Course,
  call: Call,
  inside?: number,
): CoreCourseSectionRecord[] {
  // A section is known by its index in `course.sections`, and `inside` holds the index of the
  // section around it. Without the argument, `inside` is undefined and matches the top level.
  // Hidden sections vanish for everybody but teachers, while sections that merely aren't open yet
  // stay in the list.
  return course.sections.flatMap((section, number) =>
    section.inside === inside && (!section.hidden || teaches(call.site, call.user, course.id))
      ? [sectionRecord(course, number, call)]
      : [],
  );
}

function sectionRecord(course: Course, number: number, call: Call): CoreCourseSectionRecord {
  const { site, user, say } = call;
  const section = course.sections[number];
  const isTeacher = teaches(site, user, course.id);
  const uservisible = isTeacher || (!section.hidden && isOpen(section, call));
  // Modules of type "subsection" get no record here. The nested sections themselves stand in for
  // them, as `sectionRecords` appends them below.
  const modules = coursesOf(site).modules.filter(
    (module) =>
      module.course === course.id && module.section === number && module.modname !== 'subsection',
  );
  // Contents hold the modules first and the nested sections after them. A module that isn't open
  // yet stays in the list, so that its record can tell when it opens; a hidden one is dropped
  // unless a teacher asks.
  return {
    id: sectionId(course.id, number),
    course: course.id,
    name: say(section.name),
    section: number,
    summary: markup(section.summary, course.id, call),
    visible: section.hidden ? 0 : 1,
    uservisible,
    availabilityinfo: opening(section, call),
    contents: uservisible
      ? [
          ...modules
            .filter((module) => isTeacher || !module.hidden)
            .map((module) => moduleRecord(module, call)),
          ...sectionRecords(course, call, number),
        ]
      : [],
  };
}

/** The module, when the caller may know of it. */
export function requireModule(call: Call, isWanted: (module: Module) => boolean): Module {
  // The order decides which refusal the caller gets: an unknown module comes first, then a course
  // they may not enter, and last a module that is closed to them. `requireCourse` must come before
  // `isUsable`, which presumes access to the course.
  const module = coursesOf(call.site).modules.find(isWanted) ?? refuse('invalidrecord');
  requireCourse(call, module.course);
  return isUsable(module, call) ? module : refuse('nopermissions');
}

/** Whether a module and the sections around it are open to somebody who may look into its course. */
export function isUsable(module: Module, call: Call): boolean {
  const { site, user } = call;
  const { sections } = coursesOf(site).courses.find(({ id }) => id === module.course)!;
  // Modules and sections share `hidden` and `opensAfter`, so one test serves both. The module, its
  // section and the section directly around that one must all pass; one closed section is enough
  // to close the module.
  const isOffered = (item: Opening & { hidden?: boolean }) => !item.hidden && isOpen(item, call);
  const section = sections[module.section];
  const around = section.inside === undefined ? [] : [sections[section.inside]];
  return teaches(site, user, module.course) || [module, section, ...around].every(isOffered);
}

/**
 * Looks only at the module's own `hidden` and opening day, not at its sections. Callers have to
 * deal with those first, as `sectionRecord` does by leaving contents out and `requireModule` by
 * refusing.
 */
export function moduleRecord(module: Module, call: Call): CoreCourseModuleRecord {
  const { site, user, say } = call;
  const type = moduleTypes[module.modname];
  const isTeacher = teaches(site, user, module.course);
  const uservisible = isTeacher || (!module.hidden && isOpen(module, call));
  const contents = uservisible ? contentRecords(module, call) : undefined;
  // The extras of a type are spread last, so they can replace any field set above them. They are
  // added only for callers who may open the module, while `completiondata` comes along even when
  // it is closed.
  return {
    id: module.id,
    name: say(module.name),
    modname: module.modname,
    modplural: say(type.plural),
    modicon: iconOf(site, module),
    instance: module.instance,
    contextid: contextOf('module', module.id),
    course: module.course,
    section: sectionId(module.course, module.section),
    ...(module.modname !== 'label' && {
      url: `${site.url}/mod/${module.modname}/view.php?id=${module.id}`,
    }),
    visible: module.hidden ? 0 : 1,
    uservisible,
    visibleoncoursepage: module.stealth && !isTeacher ? 0 : 1,
    isStealth: module.stealth,
    indent: module.indent ?? 0,
    description: markup(module.description, module.course, call) || undefined,
    availabilityinfo: opening(module, call),
    purpose: type.purpose,
    branded: false,
    customdata: customData(module, contents),
    dates: sendsDates(site)
      ? module.dates?.map(({ label, day: days, opens }, index) => ({
          id: `date${index}`,
          label: say(label),
          timestamp: (opens ? opensIn : dueIn)(coursesOf(site).began, days),
        }))
      : undefined,
    ...(contents && {
      contents,
      contentsinfo: {
        filescount: contents.length,
        filessize: contents.reduce((sum, file) => sum + file.filesize, 0),
        lastmodified: Math.max(...contents.map((file) => file.timemodified)),
        mimetypes: contents.map((file) => file.mimetype),
      },
    }),
    ...(module.completion && { completiondata: completionRecord(module, call) }),
    ...(uservisible && moduleExtras[module.modname]?.(module, call)),
  };
}

export function iconOf({ url, settings }: DemoSite, { modname }: Module): string {
  return `${url}/theme/image.php/${settings.theme}/${modname}/-1/icon?filtericon=1`;
}

/** A file of a module by its path in it, when there is one. */
export function moduleFile(module: Module, filename: string, call: OpenCall): FileAnswer {
  // The path includes the folder: a file "b.pdf" in folder "a" is found as "a/b.pdf", the same
  // path that `contentRecords` puts into its address. A file marked `isMissing` is still listed
  // there, but yields nothing here.
  const file = module.files?.find((entry) => pathOf(entry) === filename);
  return file && !file.isMissing
    ? { filename: file.filename, content: contentOf(file, module.course, call) }
    : undefined;
}

export function pictureOf(course: Course, site: DemoSite): string | undefined {
  return course.picture && `${picturesUrl(site, course.id)}${course.picture}`;
}

/** Site texts, with the addresses of their pictures and links filled in. */
export function markup(text: Text | undefined, courseid: number, call: OpenCall): string {
  return call
    .say(text ?? '')
    .replaceAll('@pictures/', picturesUrl(call.site, courseid))
    .replaceAll('@site/', `${call.site.url}/`);
}

/**
 * A link takes the place of all other contents. Without a link, files or contents of its type's
 * own, the result is undefined, and `moduleRecord` then leaves out `contents` and `contentsinfo`.
 */
function contentRecords(module: Module, call: Call): CoreCourseModuleFile[] | undefined {
  const began = lastChange(module, call);
  if (module.link) {
    const file = {
      filename: call.say(module.name),
      filepath: '/',
      filesize: 0,
      timemodified: began,
    };
    return [{ ...file, type: 'url', fileurl: linkOf(module, call), mimetype: '' }];
  }
  const others = otherContents[module.modname]?.(module, call);
  // Listing a file produces its whole content just to measure it. The size counts bytes, not
  // characters, and can differ between languages because texts go through `markup`. The MIME type
  // loses its parameters, so "text/html; charset=utf-8" becomes "text/html", which `customData`
  // compares with.
  const files = module.files?.map((file) => ({
    type: 'file' as const,
    filename: file.filename,
    filepath: file.folder ? `/${file.folder}/` : '/',
    filesize: Buffer.byteLength(contentOf(file, module.course, call)),
    fileurl: fileUrl(call.site, {
      contextid: contextOf('module', module.id),
      component: 'course',
      area: 'content',
      itemid: 0,
      path: pathOf(file),
    }),
    mimetype: mimetypeOf(file.filename).split(';')[0],
    timecreated: began,
    timemodified: began,
  }));
  return others ? [...others, ...(files ?? [])] : files;
}

const pathOf = ({ folder, filename }: ModuleFile) => (folder ? `${folder}/${filename}` : filename);

/** Where a link leads. */
export function linkOf({ link = '', course }: Module, call: OpenCall): string {
  return markup(link, course, call);
}

/** What only the activity itself understands. Files tell their size and type in the course. */
function customData(
  { course, modname, opensSection }: Module,
  files?: CoreCourseModuleFile[],
): string | undefined {
  // Compared with undefined because 0 is a valid section number. Section 3 of course 2 gives the
  // section id 203.
  if (opensSection !== undefined) {
    return JSON.stringify({ sectionid: sectionId(course, opensSection) });
  }
  if (modname !== 'resource' || !files?.length) {
    return undefined;
  }
  // The size covers all files, but the type is that of the first one, so the order of the files
  // matters.
  const filedetails = {
    size: files.reduce((sum, { filesize }) => sum + filesize, 0),
    mimetype: files[0].mimetype,
  };
  return JSON.stringify({
    displayoptions: phpText({
      showsize: true,
      showtype: files[0].mimetype !== 'text/html',
      filedetails,
    }),
  });
}

/** When the files of a module have last changed. */
export function lastChange({ changesEvery }: Module, { site, now }: OpenCall): number {
  const { began } = coursesOf(site);
  // Rounds down to the last full period since the site began, so the time stands still until the
  // next one. With `began` 1000, `now` 9000 and a period of 3600, 8000 % 3600 is 800, which gives
  // 8200, two periods after the beginning.
  return changesEvery ? now - ((now - began) % changesEvery) : preparedAt(site);
}

/**
 * The property that a file has decides how its content is made. Notes are what remains at the end,
 * so a new kind of file needs a branch before the last line.
 */
function contentOf(file: ModuleFile, courseid: number, call: OpenCall): string | Uint8Array {
  if ('text' in file) {
    return markup(file.text, courseid, call);
  }
  if ('pages' in file) {
    return printPages(file.pages.map(call.say));
  }
  if ('media' in file) {
    // Resolved from the place of this module, so it doesn't depend on the directory the process
    // was started in. The file is read again on each call.
    return readFileSync(new URL(`../media/${file.media}`, import.meta.url));
  }
  return 'picture' in file ? pictures[file.picture] : playNotes(file.notes);
}

export function completionRecord(module: Module, call: Call): CoreCourseModuleCompletionRecord {
  const { site, user, say } = call;
  const { completed, met } = coursesOf(site);
  const isOurs = (entry: { cmid: number; userid: number }) =>
    entry.cmid === module.id && entry.userid === user.id;
  // Takes the first mark that fits. `core_completion_update_manual` removes the old mark before it
  // adds one, which keeps this the current one.
  const mark = completed.find(isOurs);
  const ours = met.filter(isOurs);
  const conditions = Array.isArray(module.completion) ? module.completion : undefined;
  const details = (conditions ?? []).map(({ rule, description }) => ({
    rulename: `completion${rule}`,
    rulevalue: {
      status: ours.some((entry) => entry.rule === rule) ? 1 : 0,
      description: say(description),
    },
  }));
  // `every` is true for an empty list, so without the check of the length a module without
  // conditions would count as complete from the start.
  const isComplete = details.length > 0 && details.every(({ rulevalue }) => rulevalue.status);
  // A mark outranks the conditions, even with state 0, because `??` passes over only null and
  // undefined. Without a mark, one of two conditions met gives state 0 and no time; with both met,
  // the state is 1 and the time is that of the last entry in `met`.
  return {
    cmid: module.id,
    courseId: module.course,
    state: mark?.state ?? (isComplete ? 1 : 0),
    timecompleted: mark?.time ?? (isComplete ? ours.at(-1)?.time : undefined),
    isautomatic: !!conditions,
    istrackeduser: enrolmentOf(site, user, module.course)?.role === 'student',
    overrideby: mark?.by,
    details,
  };
}

/** Older sites leave the dates to each activity. */
const sendsDates = ({ settings }: DemoSite) =>
  settings.release.localeCompare('3.11', 'en', { numeric: true }) >= 0;

/**
 * Section 3 of course 2 becomes 203. Ids stay unique only while section numbers are below 100:
 * number 100 of course 2 would be 300, which is section 0 of course 3.
 */
const sectionId = (courseid: number, number: number) => courseid * 100 + number;

type Opening = { opensAfter?: number };

/**
 * Without `opensAfter` the result is 0, a time long past, so `isOpen` holds. An `opensAfter` of 0
 * is a real day and goes through `opensIn`.
 */
function opensAt({ opensAfter }: Opening, site: DemoSite): number {
  return opensAfter === undefined ? 0 : opensIn(coursesOf(site).began, opensAfter);
}

function isOpen(item: Opening, { site, now }: OpenCall): boolean {
  return now >= opensAt(item, site);
}

function opening(item: Opening, call: OpenCall): string | undefined {
  if (isOpen(item, call)) {
    return undefined;
  }
  // Times here are in seconds, whereas `Date` takes milliseconds. The date is written in the
  // caller's language before `say` picks the sentence around it.
  const date = new Date(opensAt(item, call.site) * 1000).toLocaleDateString(call.language, {
    dateStyle: 'long',
  });
  return call.say({
    en: `Opens on <strong>${date}</strong>`,
    id: `Dibuka pada <strong>${date}</strong>`,
  });
}

function picturesUrl(site: DemoSite, courseid: number): string {
  return fileUrl(site, {
    contextid: contextOf('course', courseid),
    component: 'course',
    area: 'pictures',
    itemid: 0,
    path: '',
  });
}
