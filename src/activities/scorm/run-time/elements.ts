/** An element of the data model: what packages may read and write. */
export interface ScormElement {
  /** What it holds at first: a text, or what the site says of the person and the attempt. */
  initial?: string | typeof FROM_SITE;
  /**
   * Gets the text before it is turned into a number. Elements that can't be written have no check,
   * so `canWrite` must be asked first.
   */
  accepts?(value: string): boolean;
  /** Turns it into a number, from the first to the second. */
  range?: readonly [number, number];
  /**
   * Concerns packages alone: the data model itself still reads elements that answer them with 404.
   */
  canRead: boolean;
  /**
   * Also decides what is sent to the site, since changed values of other elements are left out.
   * The total time is the exception and is added separately.
   */
  canWrite: boolean;
  /**
   * The answer to any refused write to a known element: one that isn't allowed, a text that
   * doesn't fit, or a number out of range. Missing places in lists get 201 instead.
   */
  writeError: string;
}

/**
 * A symbol equals no text, so it can't be mistaken for a value that an element starts with. The
 * data model replaces it with the default data under the element's name or, failing that, with
 * what was stored.
 */
export const FROM_SITE = Symbol('from the site');

type Check = NonNullable<ScormElement['accepts']>;

/**
 * The patterns must stay without the flag "g": `test` would then remember its position from one
 * call to the next.
 */
const matches =
  (pattern: RegExp): Check =>
  (value) =>
    pattern.test(value);
/**
 * Compares whole texts, with upper and lower case told apart.
 */
const oneOf =
  (...values: string[]): Check =>
  (value) =>
    values.includes(value);
/**
 * The limit itself still fits: with 4096, a text of 4096 passes and one of 4097 doesn't.
 */
const textUpTo =
  (length: number): Check =>
  (value) =>
    value.length <= length;

const TIME = matches(/^([0-2][0-9]):([0-5][0-9]):([0-5][0-9])(.[0-9]{1,2})?$/);
/**
 * A length, not a time of day: minutes and seconds may go beyond 59, so "00:90:00" passes. Hours
 * need at least two digits, so "0:05:00" doesn't.
 */
const TIMESPAN = matches(/^([0-9]{2,4}):([0-9]{2}):([0-9]{2})(.[0-9]{1,2})?$/);
/**
 * Checks the form alone. The ranges given with it set the limits, such as -1 to 100 for audio.
 */
const INTEGER = matches(/^-?[0-9]+$/);
const DECIMAL = matches(/^-?[0-9]{0,3}(.[0-9]*)?$/);
/**
 * Visible ASCII signs without spaces. An empty text passes too.
 */
const IDENTIFIER = matches(/^[!-~]{0,255}$/);
const RESULTS = oneOf('correct', 'wrong', 'unanticipated', 'neutral');
const RESULT_NUMBER = matches(/^[0-9]{0,3}(.[0-9]*)?$/);
/**
 * "not attempted" is left out, so a part can't set its own status back to it. Objectives add it to
 * their list.
 */
const STATES = ['passed', 'completed', 'failed', 'incomplete', 'browsed'];

/** Set by the standard, and by nobody else. */
const keyword = (initial?: string): ScormElement => ({
  initial,
  canRead: true,
  canWrite: false,
  writeError: '402',
});
/**
 * One object shared by many elements, so a change to it would reach them all. Copy it to differ in
 * one point, as `cmi.comments_from_lms` does.
 */
const fromSite: ScormElement = {
  initial: FROM_SITE,
  canRead: true,
  canWrite: false,
  writeError: '403',
};
/**
 * Without `initial` an element holds nothing at first and reads as an empty text.
 */
const writable = (
  accepts: Check,
  range?: readonly [number, number],
  initial?: ScormElement['initial'],
): ScormElement => ({ initial, accepts, range, canRead: true, canWrite: true, writeError: '405' });
/**
 * Starts with what the site knows, so a value saved in one visit is there in the next.
 */
const kept = (accepts: Check, range?: readonly [number, number]) =>
  writable(accepts, range, FROM_SITE);
/**
 * `canRead` has to come after the spread, which would otherwise set it back to true.
 */
const secret = (
  accepts: Check,
  range?: readonly [number, number],
  initial?: ScormElement['initial'],
): ScormElement => ({ ...writable(accepts, range, initial), canRead: false });

/** SCORM 1.2's elements. "n" stands for any index. Packages that don't keep to its limits may write longer texts. */
export function listElements(keepsLimits: boolean): Map<string, ScormElement> {
  // Answers to interactions and their patterns stay at 255 even when the limits are loosened here.
  const shortText = textUpTo(keepsLimits ? 255 : 64_000);
  const longText = textUpTo(keepsLimits ? 4096 : 64_000);
  // `as const` makes it a pair of fixed length, which `range` asks for. Without it the type would
  // be a list of numbers of any length.
  const score = [0, 100] as const;

  // A map finds just the names listed here, while a plain object would also answer to inherited
  // ones such as "constructor". Names with ".n." serve as patterns for checks and are skipped when
  // a part gets its first values. The entries of lists get theirs when something is written to
  // them or stored values are read.
  return new Map(
    Object.entries({
      'cmi._children': keyword(
        'core,suspend_data,launch_data,comments,objectives,student_data,student_preference,interactions',
      ),
      'cmi._version': keyword('3.4'),
      'cmi.core._children': keyword(
        'student_id,student_name,lesson_location,credit,lesson_status,entry,score,total_time,lesson_mode,exit,session_time',
      ),
      'cmi.core.student_id': fromSite,
      'cmi.core.student_name': fromSite,
      'cmi.core.lesson_location': kept(shortText),
      'cmi.core.credit': fromSite,
      'cmi.core.lesson_status': kept(oneOf(...STATES)),
      'cmi.core.entry': fromSite,
      'cmi.core.score._children': keyword('raw,min,max'),
      'cmi.core.score.raw': kept(DECIMAL, score),
      'cmi.core.score.max': kept(DECIMAL, score),
      'cmi.core.score.min': kept(DECIMAL, score),
      'cmi.core.total_time': fromSite,
      'cmi.core.lesson_mode': fromSite,
      'cmi.core.exit': secret(oneOf('time-out', 'suspend', 'logout', ''), undefined, FROM_SITE),
      'cmi.core.session_time': secret(TIMESPAN, undefined, '00:00:00'),
      'cmi.suspend_data': kept(longText),
      'cmi.launch_data': fromSite,
      'cmi.comments': kept(longText),
      'cmi.evaluation.comments._count': keyword('0'),
      'cmi.evaluation.comments._children': keyword('content,location,time'),
      'cmi.evaluation.comments.n.content': writable(shortText, undefined, ''),
      'cmi.evaluation.comments.n.location': writable(shortText, undefined, ''),
      'cmi.evaluation.comments.n.time': writable(TIME, undefined, ''),
      'cmi.comments_from_lms': { ...fromSite, initial: undefined },
      'cmi.objectives._children': keyword('id,score,status'),
      'cmi.objectives._count': keyword('0'),
      'cmi.objectives.n.id': writable(IDENTIFIER),
      'cmi.objectives.n.score._children': keyword(),
      'cmi.objectives.n.score.raw': writable(DECIMAL, score, ''),
      'cmi.objectives.n.score.min': writable(DECIMAL, score, ''),
      'cmi.objectives.n.score.max': writable(DECIMAL, score, ''),
      'cmi.objectives.n.status': writable(oneOf(...STATES, 'not attempted')),
      'cmi.student_data._children': keyword('mastery_score,max_time_allowed,time_limit_action'),
      'cmi.student_data.mastery_score': fromSite,
      'cmi.student_data.max_time_allowed': fromSite,
      'cmi.student_data.time_limit_action': fromSite,
      'cmi.student_preference._children': keyword('audio,language,speed,text'),
      'cmi.student_preference.audio': kept(INTEGER, [-1, 100]),
      'cmi.student_preference.language': kept(shortText),
      'cmi.student_preference.speed': kept(INTEGER, [-100, 100]),
      'cmi.student_preference.text': kept(INTEGER, [-1, 1]),
      'cmi.interactions._children': keyword(
        'id,objectives,time,type,correct_responses,weighting,student_response,result,latency',
      ),
      'cmi.interactions._count': keyword('0'),
      'cmi.interactions.n.id': secret(IDENTIFIER),
      'cmi.interactions.n.objectives._count': keyword('0'),
      'cmi.interactions.n.objectives.n.id': secret(IDENTIFIER),
      'cmi.interactions.n.time': secret(TIME),
      'cmi.interactions.n.type': secret(
        oneOf(
          'true-false',
          'choice',
          'fill-in',
          'matching',
          'performance',
          'sequencing',
          'likert',
          'numeric',
        ),
      ),
      'cmi.interactions.n.correct_responses._count': keyword('0'),
      'cmi.interactions.n.correct_responses.n.pattern': secret(textUpTo(255)),
      'cmi.interactions.n.weighting': secret(DECIMAL, [-100, 100]),
      'cmi.interactions.n.student_response': secret(textUpTo(255)),
      'cmi.interactions.n.result': secret((value) => RESULTS(value) || RESULT_NUMBER(value)),
      'cmi.interactions.n.latency': secret(TIMESPAN),
      'nav.event': secret(oneOf('previous', 'continue'), undefined, ''),
    }),
  );
}

/**
 * The keys are texts, as the calls answer them. A code that isn't listed gets an empty text from
 * `LMSGetErrorString`.
 */
export const ERRORS: Record<string, string> = {
  '0': 'No error',
  '101': 'General exception',
  '201': 'Invalid argument error',
  '202': 'Element cannot have children',
  '203': 'Element not an array - cannot have count',
  '301': 'Not initialized',
  '401': 'Not implemented error',
  '402': 'Invalid set value, element is a keyword',
  '403': 'Element is read only',
  '404': 'Element is write only',
  '405': 'Incorrect data type',
};

/** In a name: an index, with the signs around it. */
const INDEX = /[._](\d+)./g;

/** "cmi.objectives.n.id" for "cmi.objectives.0.id" and "cmi.objectives_0.id". */
export const genericName = (name: string) => name.replace(INDEX, '.n.');
/**
 * The form in which the data model keeps its values. "cmi.objectives_0.id" and
 * "cmi.objectives.0.id" both become the latter, so stored names and those from packages meet under
 * one key. Sharing a pattern with the flag "g" does no harm here, because `replace` starts from
 * the beginning each time.
 */
export const dottedName = (name: string) => name.replace(INDEX, '.$1.');
/** As sites store it. */
export const trackName = (name: string) => name.replace(INDEX, '_$1.');
