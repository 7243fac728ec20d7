import { Directive, ElementRef, inject } from '@angular/core';

import { CoreForms } from '@/services/util/forms';
import { CoreSitePluginsPluginContentComponent } from '../content/plugin-content';
import {
  CoreSitePlugins,
  type CoreSitePluginsArgs,
  type CoreSitePluginsOtherDataChoice,
} from '../siteplugins';

/** What the directives of plug-ins know of their surroundings. */
@Directive()
export abstract class CoreSitePluginsBaseDirective {
  readonly parentContent = inject(CoreSitePluginsPluginContentComponent, { optional: true });

  protected readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Stands on the page for as long as it is there. A button of a menu doesn't. */
  protected readonly place = this.parentContent?.element ?? this.element;

  /** The values, with the chosen entries of the content's other data, and with the fields of the form of this name. */
  protected gather(
    values: CoreSitePluginsArgs | undefined,
    useOtherData: CoreSitePluginsOtherDataChoice | undefined,
    formName?: string,
  ): CoreSitePluginsArgs {
    const form = formName ? this.findForm(formName) : undefined;

    return {
      ...CoreSitePlugins.loadOtherDataInArgs(values, this.parentContent?.otherData(), useOtherData),
      ...(form && CoreForms.getDataFromForm(form)),
    };
  }

  /** The nearest one: pages below this one may have a form of the same name. */
  protected findForm(name: string): HTMLFormElement | undefined {
    const forms = [...document.forms].filter((form) => form.getAttribute('name') === name);
    for (let around = this.element.parentElement; around; around = around.parentElement) {
      const form = forms.find((candidate) => around.contains(candidate));
      if (form || around.matches('.ion-page')) {
        return form;
      }
    }

    // Buttons of the header and of menus stand apart from their page.
    return forms.findLast((form) => form.checkVisibility());
  }
}
