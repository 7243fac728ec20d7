import { CoreError } from '@/services/errors/errors';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreSitesReadingStrategy, type CoreSiteWSPreSets } from '@/services/sites/read-options';
import { CoreLogger } from '@/services/util/logger';
import { runScript } from '../compile/run-script';
import type { CoreSitePluginsHandler, CoreSitePluginsInitResult } from '../handler';
import { CoreSitePluginsInitService } from '../init';
import type { CoreSitePluginsKind, JoinDelegate } from '../kinds/kind';
import { KINDS } from '../kinds/kinds';
import { CoreSitePlugins } from '../siteplugins';
import type {
  CoreSitePluginsContent,
  CoreSitePluginsDelegateName,
  CoreSitePluginsPlugin,
  CoreSitePluginsSchema,
} from '../siteplugins.contract';
import { requireScripts } from './script-permission';

type Kind = CoreSitePluginsKind<CoreSitePluginsDelegateName>;
/** Those that a handler starts with, where it has them: `init`, then `method`. */
type Methods = (string | undefined)[];

const { CACHE_FIRST } = CoreSitesReadingStrategy;

/** What the site answers when a handler starts. */
interface StartAnswers {
  init?: CoreSitePluginsContent;
  method?: CoreSitePluginsContent;
  failure?: unknown;
}

/** One handler of a plug-in: asks the site for what it starts with, runs that, and keeps it in its delegates. */
export class RunningHandler {
  /** Whether the site couldn't be asked for it. */
  isUnread = false;

  /** All that it has started with. While that stays the same, it goes on as it is. */
  private startedWith?: string;
  private updates = 0;
  private leaveDelegates: (() => void)[] = [];

  constructor(
    private readonly name: string,
    private readonly siteId: string,
  ) {}

  /** Starts it, or starts it anew where the site has changed it. Answers whether anything is different now. */
  async update(
    plugin: CoreSitePluginsPlugin,
    schema: CoreSitePluginsSchema,
    preSets: CoreSiteWSPreSets,
  ): Promise<boolean> {
    const update = ++this.updates;
    const kind = await loadKind(schema.delegate);
    const methods = [schema.init, kind.isRenderedAtStart ? schema.method : undefined];
    if (preSets.readingStrategy === CACHE_FIRST && !(await this.areStored(plugin, methods))) {
      // Screens may wait for what is stored, but not for the site.
      return false;
    }
    const answers = await this.read(plugin, methods, preSets);
    const startedWith = JSON.stringify([plugin.version, schema, answers]);
    // Nor does a site that fails for a moment take away what runs.
    const isSame = startedWith === this.startedWith || (!!answers.failure && !!this.startedWith);
    if (update !== this.updates || isSame) {
      return false;
    }

    const handler = await this.start(plugin, schema, answers, () => update === this.updates);
    if (update !== this.updates) {
      return false;
    }
    this.isUnread = !!answers.failure;
    this.startedWith = startedWith;
    this.leave();
    if (handler && (schema.method || !kind.leadsToMethod)) {
      await this.join(kind, handler);
    }

    return true;
  }

  end(): void {
    this.updates++;
    this.leave();
  }

  private async areStored(
    { component }: CoreSitePluginsPlugin,
    methods: Methods,
  ): Promise<boolean> {
    const answers = await Promise.all(
      methods.map(
        (method) => !method || CoreSitePlugins.hasContent(component, method, this.siteId),
      ),
    );

    return answers.every(Boolean);
  }

  private async read(
    { component }: CoreSitePluginsPlugin,
    methods: Methods,
    preSets: CoreSiteWSPreSets,
  ): Promise<StartAnswers> {
    const read = (method?: string) =>
      method
        ? CoreSitePlugins.getContent(component, method, {}, { ...preSets, siteId: this.siteId })
        : undefined;
    try {
      const [init, method] = await Promise.all(methods.map(read));

      return { init, method };
    } catch (failure) {
      return { failure };
    }
  }

  /** Runs its scripts. One that fails still gets its place, in which it says so; nothing for one that isn't wanted. */
  private async start(
    plugin: CoreSitePluginsPlugin,
    schema: CoreSitePluginsSchema,
    { init, method, failure }: StartAnswers,
    isWanted: () => boolean,
  ): Promise<CoreSitePluginsHandler | undefined> {
    const { HANDLER_DISABLED } = CoreSitePluginsInitService;
    const initResult: CoreSitePluginsInitResult = { ...init, handlerName: this.name, failure };
    const handlerSchema: CoreSitePluginsHandler['handlerSchema'] = {
      ...schema,
      methodTemplates: method?.templates,
      methodOtherdata: method?.otherdata,
    };
    const run = async (answer?: CoreSitePluginsContent) => {
      if (!answer?.javascript) {
        return undefined;
      }
      await requireScripts();
      const objects = await (
        await import('../compile/script-objects')
      ).getScriptObjects(this.siteId);
      const data = CoreSitePlugins.createDataForJS(initResult, answer);

      return isWanted()
        ? runScript(answer.javascript, { ...objects, ...data, HANDLER_DISABLED })
        : undefined;
    };

    try {
      if (init?.disabled) {
        throw new CoreError(HANDLER_DISABLED);
      }
      initResult.jsResult = await run(init);
      handlerSchema.methodJSResult = (await run(method)) as Record<string, unknown> | undefined;
    } catch (error) {
      if (CoreErrorHelper.getErrorMessageFromError(error) === HANDLER_DISABLED) {
        return undefined;
      }
      CoreLogger.getInstance('CoreSitePluginsInitService').warn(`${this.name} has failed`, error);
      initResult.failure = error || new Error();
    }

    return { name: this.name, plugin, handlerSchema, initResult };
  }

  /** Resolves when the delegates know of it. */
  private async join(kind: Kind, handler: CoreSitePluginsHandler): Promise<void> {
    const updates: unknown[] = [];
    const join: JoinDelegate = (delegate, member) => {
      delegate.registerHandler(member);
      updates.push(delegate.ready?.());
      this.leaveDelegates.push(() => delegate.unregisterHandler(member));
    };
    CoreSitePlugins.addHandler(handler);
    this.leaveDelegates.push(() => CoreSitePlugins.removeHandler(handler));
    kind.register(handler, join);
    await Promise.all(updates);
  }

  private leave(): void {
    this.leaveDelegates.splice(0).forEach((leave) => leave());
  }
}

async function loadKind(delegate: CoreSitePluginsDelegateName): Promise<Kind> {
  if (!Object.hasOwn(KINDS, delegate)) {
    throw new CoreError(`The app has no delegate "${delegate}"`);
  }

  return (await KINDS[delegate]()) as Kind;
}
