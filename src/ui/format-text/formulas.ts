import { UiZone } from '@/platform/ui-zone';
import { findFormulas } from '@/services/text/formulas';
import { CoreLogger } from '@/services/util/logger';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { formulaSettings } from './formula-settings';

interface MathJaxEngine {
  startup: { promise: Promise<void>; document: { convert(formula: string): unknown } };
  typesetPromise(elements: Element[]): Promise<void>;
  typesetClear(elements: Element[]): void;
}

/** The engine keeps the formula that it is at in one place, so texts wait for each other. */
const queue = new CoreTaskQueue();
let engine: Promise<MathJaxEngine> | undefined;

/** Shows the formulas that people write as "\(x^2\)" or "$$x^2$$". Where that fails they stay as they were written. */
export async function showFormulas(element: HTMLElement): Promise<void> {
  if (!findFormulas(element.textContent).length) {
    return;
  }
  try {
    await UiZone.zone.runOutsideAngular(() => queue.run(() => typeset(element)));
  } catch (error) {
    CoreLogger.getInstance('CoreFormatTextComponent').error('Formulas could not be shown', error);
  }
}

async function typeset(element: HTMLElement): Promise<void> {
  const mathJax = await (engine ??= loadEngine());
  // What one text defines must not change the formulas of another.
  mathJax.startup.document.convert('\\begingroupSandbox');
  await mathJax.typesetPromise([element]);
  // Else the engine holds the elements for ever.
  mathJax.typesetClear([element]);
}

async function loadEngine(): Promise<MathJaxEngine> {
  const folder = new URL('assets/mathjax', document.baseURI).href;
  const page = window as { MathJax?: unknown };
  page.MathJax = formulaSettings(folder);

  const script = document.createElement('script');
  script.src = `${folder}/startup.js`;
  try {
    await new Promise((resolve, reject) => {
      script.onload = resolve;
      script.onerror = reject;
      document.head.append(script);
    });
    const loaded = page.MathJax as MathJaxEngine;
    await loaded.startup.promise;
    return loaded;
  } catch (error) {
    // The next text tries again.
    engine = undefined;
    script.remove();
    throw error;
  }
}
