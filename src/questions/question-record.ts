import type { CoreQuestionRecord as CoreQuestionBase } from '@/services/delegates/questions/question-delegate';
import type { CoreFormFile } from '@/services/files/file-helper';

/** Values by the names of their fields. */
export type CoreQuestionAnswers = Record<string, string>;

/** The hidden field by which a site notices answers that don't follow what it has. */
export interface CoreQuestionSequenceCheck {
  name: string;
  value: string;
}

/** A button with which the site does something about one question, such as judging it at once. */
export interface CoreQuestionBehaviourButton {
  name: string;
  value: string;
  label: string;
  disabled: boolean;
  /** Whether the answer can't be changed any more afterwards. */
  isFinal: boolean;
}

/** A question as a site gives it, and what `CoreQuestionHelper` finds in it. */
export interface CoreQuestionRecord extends CoreQuestionBase {
  /** From 0. */
  page: number;
  html?: string;
  /** Absent for parts that only inform. */
  questionnumber?: string;
  status?: string;
  stateclass: string;
  /** When the answer that the site has was given, in seconds. */
  lastactiontime?: number;
  /** It opens once the question before it was answered. */
  blockedbyprevious?: boolean;

  /** The style class of its state. */
  stateClass?: string;
  /** What was answered on this device and the site doesn't have yet. */
  localAnswers?: CoreQuestionAnswers;
  /** The files that belong to the answer; absent when the question takes none. */
  attachments?: CoreFormFile[];
  behaviourButtons?: CoreQuestionBehaviourButton[];
  feedbackHtml?: string;
  commentHtml?: string;
  /** The question itself, as its component found it. */
  text?: string;
}
