import type { SiteFunction } from '../services/sites/protocol.contract';

/** A flag as sites send it. */
export type CoreSitePluginsFlag = boolean | number | string;

export interface CoreSitePluginsTemplate {
  id: string;
  /** Markup in the app's template language. */
  html: string;
}

/** What a method of a plug-in answers. */
export interface CoreSitePluginsContent {
  /** The first one is shown. */
  templates: CoreSitePluginsTemplate[];
  /** The body of a function. */
  javascript: string;
  otherdata: Record<string, unknown>;
  /** Files that a download of the content takes along. */
  files?: { fileurl: string; timemodified?: number; filesize?: number }[];
  /** Further content that a download takes along: what this leads to, with the very arguments that it gets there. */
  linked?: { method: string; args: Record<string, unknown> }[];
  /** Only from `init`: the caller doesn't get this handler. */
  disabled?: boolean;
  /** Only from `init`: the handler shows only in these courses, or for these people. */
  restrict?: { courses?: number[]; users?: number[] };
}

/** What handlers of all kinds say. */
export interface CoreSitePluginsCommonSchema {
  /** The method that renders the handler's main content. */
  method?: string;
  /** A method that is called once, when the account is opened. */
  init?: string;
  /** Higher ones come first. */
  priority?: number;
  /** `title` names one of the plug-in's texts. */
  displaydata?: { title?: string; icon?: string; class?: string };
  /** Whether pulling refreshes the content. On when absent. */
  ptrenabled?: CoreSitePluginsFlag;
}

export interface CoreSitePluginsModuleSchema extends CoreSitePluginsCommonSchema {
  /**
   * What a download reads, each with `courseid` and `cmid`: methods, or functions of the site. `method` when absent; with an
   * empty list there is no download.
   */
  offlinefunctions?: string[];
  // What the panel about the activity has. On when absent, but for the grades.
  displayopeninbrowser?: CoreSitePluginsFlag;
  displaydescription?: CoreSitePluginsFlag;
  displayrefresh?: CoreSitePluginsFlag;
  displayprefetch?: CoreSitePluginsFlag;
  displaysize?: CoreSitePluginsFlag;
  displaygrades?: CoreSitePluginsFlag;
  /** Whether the way to the next activity shows only at the end of the page. On when absent. */
  isresource?: CoreSitePluginsFlag;
}

/** What the handlers of each kind say, by the delegate that they join. */
export interface CoreSitePluginsSchemas {
  AddonModAssignFeedbackDelegate: CoreSitePluginsCommonSchema;
  AddonModAssignSubmissionDelegate: CoreSitePluginsCommonSchema;
  AddonModQuizAccessRuleDelegate: CoreSitePluginsCommonSchema;
  CoreBlockDelegate: CoreSitePluginsCommonSchema;
  CoreCourseFormatDelegate: CoreSitePluginsCommonSchema;
  CoreCourseModuleDelegate: CoreSitePluginsModuleSchema;
  CoreCourseOptionsDelegate: CoreSitePluginsCommonSchema;
  CoreMainMenuDelegate: CoreSitePluginsCommonSchema;
  CoreMainMenuHomeDelegate: CoreSitePluginsCommonSchema;
  CoreQuestionBehaviourDelegate: CoreSitePluginsCommonSchema;
  CoreQuestionDelegate: CoreSitePluginsCommonSchema;
  CoreSettingsDelegate: CoreSitePluginsCommonSchema;
  CoreUserDelegate: CoreSitePluginsCommonSchema;
  CoreUserProfileFieldDelegate: CoreSitePluginsCommonSchema;
}

export type CoreSitePluginsDelegateName = keyof CoreSitePluginsSchemas;

/** One thing that a plug-in adds to the app. */
export type CoreSitePluginsSchema<
  Delegate extends CoreSitePluginsDelegateName = CoreSitePluginsDelegateName,
> = { [Name in Delegate]: { delegate: Name } & CoreSitePluginsSchemas[Name] }[Delegate];

export interface CoreSitePluginsPlugin {
  /** As in "mod_logbook". */
  component: string;
  /** Its name without its type, as in "logbook": that of its activity, block, course format or the like. */
  addon: string;
  version: string;
  /** By names that are unique within the plug-in. */
  handlers: Record<string, CoreSitePluginsSchema>;
  /** Its texts by language and name. Markup has them as "plugin.<component>.<name>". */
  lang?: Record<string, Record<string, string>>;
  /** A style sheet. */
  styles?: string;
}

declare global {
  interface SiteFunctions {
    /** Only sites that have plug-ins for the app offer it. */
    tool_mobile_get_plugins: SiteFunction<object, { plugins: CoreSitePluginsPlugin[] }>;
    /** Runs a method of a plug-in. It changes nothing: plug-ins have functions of their own for that. */
    tool_mobile_get_content: SiteFunction<
      { component: string; method: string; args: Record<string, unknown> },
      CoreSitePluginsContent
    >;
  }
}
