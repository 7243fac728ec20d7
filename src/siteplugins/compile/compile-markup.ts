import { CompilerFacadeImpl } from '@angular/compiler';
import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  inject,
  type Type,
  VERSION,
  ViewEncapsulation,
  ɵɵdefineComponent,
  ɵɵlistener,
} from '@angular/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import * as instructions from './instructions';
import { isForPeople } from './failure';
import { getMarkupPieces } from './markup-pieces';

/** What markup reads and scripts have as `this`. */
export type CoreCompiledView = Record<string, unknown>;

const compiled = new Map<string, Type<CoreCompiledView>>();

/** Makes a component of markup. Fails when that isn't in the template language. */
export async function compileMarkup(markup: string): Promise<Type<CoreCompiledView>> {
  const dependencies = await getMarkupPieces();
  if (!compiled.has(markup)) {
    compiled.set(markup, compile(markup, dependencies));
  }

  return compiled.get(markup)!;
}

/** Does what the framework does with a component of a library, whose form stays the same from version to version. */
function compile(template: string, dependencies: Type<unknown>[]): Type<CoreCompiledView> {
  const type = class {} as Type<CoreCompiledView>;
  const framework = {
    ...instructions,
    ɵɵlistener: listen,
    ɵɵdefineComponent: (definition: Parameters<typeof ɵɵdefineComponent>[0]) =>
      ɵɵdefineComponent({ ...definition, standalone: true, dependencies }),
  };
  const definition = new CompilerFacadeImpl().compileComponentDeclaration(
    framework,
    'plug-in/markup.js',
    {
      type,
      template,
      version: VERSION.full,
      selector: 'core-compiled-view',
      // Else the compiler would take the markup for one without any components.
      isStandalone: false,
      changeDetection: ChangeDetectionStrategy.Eager as number,
      encapsulation: ViewEncapsulation.None as number,
    },
  );

  return Object.assign(type, { ɵcmp: definition, ɵfac: createView });
}

/** Listens as the framework does. What fails at a tap is told in a dialog: the view stays, with all that was typed there. */
function listen(...[name, action, target]: Parameters<typeof ɵɵlistener>): typeof listen {
  const tell = (error: unknown) =>
    CoreDomUtils.showErrorModal(isForPeople(error) ? error : 'core.siteplugins.broken', true);
  const guarded = (event: unknown) => {
    try {
      const result = action(event);
      result?.then?.(undefined, tell);
      return result;
    } catch (error) {
      void tell(error);
      // For the log.
      throw error;
    }
  };
  ɵɵlistener(name, guarded, target);

  return listen;
}

/**
 * Scripts aren't built as the app is, so that the framework doesn't notice what they do after an `await`. The view is
 * drawn again when they set something, and when one of their functions has come to its end.
 */
function createView(): CoreCompiledView {
  const changes = inject(ChangeDetectorRef);
  const redraw = () => changes.markForCheck();
  const redrawAfterwards: ProxyHandler<(...args: unknown[]) => unknown> = {
    apply(action, self, args) {
      const result = Reflect.apply(action, self, args) as PromiseLike<unknown> | undefined;
      result?.then?.(redraw, redraw);

      return result;
    },
  };

  return new Proxy<CoreCompiledView>(
    {},
    {
      set(view, name: string, value) {
        if (!Object.is(view[name], value)) {
          redraw();
        }
        view[name] = isAsync(value) ? new Proxy(value, redrawAfterwards) : value;

        return true;
      },
    },
  );
}

const isAsync = (value: unknown) =>
  typeof value === 'function' && value.constructor.name === 'AsyncFunction';
