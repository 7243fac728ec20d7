import { type CoreSitePluginsHandler, templatesById } from './handler';
import { CoreSitePlugins } from './siteplugins';

/**
 * The base of components whose template came with their handler at the start. They show it with
 * `<core-compile-html [text]="content" [jsData]="jsData" [failure]="failure" (created)="componentCreated($event)" />`.
 */
export class CoreSitePluginsCompileInitComponent {
  content = '';
  /** What the template sees. It follows changes in place. */
  jsData: Record<string, unknown> = {};
  handlerSchema?: CoreSitePluginsHandler['handlerSchema'];
  /** Why the handler couldn't start. */
  failure?: unknown;

  getHandlerData(handlerUniqueName: string): void {
    const handler = CoreSitePlugins.getSitePluginHandler(handlerUniqueName);
    this.handlerSchema = handler?.handlerSchema;
    this.failure = handler?.initResult.failure;
    if (!handler) {
      return;
    }

    const { methodTemplates, methodOtherdata, methodJSResult } = handler.handlerSchema;
    Object.assign(this.jsData, CoreSitePlugins.createDataForJS(handler.initResult));
    if (methodTemplates?.length) {
      this.content = methodTemplates[0].html;
      this.jsData['CONTENT_TEMPLATES'] = templatesById(methodTemplates);
    }
    if (methodOtherdata) {
      this.jsData['CONTENT_OTHERDATA'] = methodOtherdata;
    }
    if (methodJSResult) {
      this.jsData['CONTENT_JS_RESULT'] = methodJSResult;
    }
  }

  componentCreated(instance?: object): void {
    const componentInit = this.handlerSchema?.methodJSResult?.['componentInit'];
    try {
      if (instance && typeof componentInit === 'function') {
        componentInit.call(instance);
      }
    } catch (error) {
      this.failure = error || new Error();
    }
  }
}
