import {
  AfterViewInit,
  type ComponentRef,
  Directive,
  ElementRef,
  inject,
  input,
  OnChanges,
  OnInit,
  ViewContainerRef,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

import { Translate } from '@/services/lang/translate';
import { CoreText } from '@/services/text/text';
import { onByDefault } from '../flag-input';

/** Marks the label of a field that has to be filled in: `<ion-label [core-mark-required]="isRequired">`. */
@Directive({ selector: '[core-mark-required]' })
export class CoreMarkRequiredComponent implements OnInit, OnChanges, AfterViewInit {
  readonly coreMarkRequired = input(true, { alias: 'core-mark-required', transform: onByDefault });

  private readonly requiredLabel = Translate.instant('core.required');
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly container = inject(ViewContainerRef);
  private icon?: ComponentRef<IonIcon>;

  ngOnInit(): void {
    this.updateIcon();
  }

  ngOnChanges(): void {
    this.updateIcon();
  }

  ngAfterViewInit(): void {
    const isRequired = this.coreMarkRequired();
    const addition = `. ${this.requiredLabel}`;
    const written = this.element.getAttribute('aria-label');
    const name = written ?? CoreText.cleanTags(this.element.innerHTML, { singleLine: true }).trim();

    if (isRequired && name) {
      this.element.setAttribute('aria-label', name + addition);
    } else if (!isRequired && written) {
      this.element.setAttribute('aria-label', written.replace(addition, ''));
    }
    this.element.closest('ion-input, ion-textarea')?.setAttribute('required', String(isRequired));
  }

  private updateIcon(): void {
    if (this.coreMarkRequired()) {
      this.icon ??= this.createIcon();
    } else {
      this.icon?.destroy();
      this.icon = undefined;
    }
  }

  /** Labels of the kit are components themselves, so the mark can't come from a template. */
  private createIcon(): ComponentRef<IonIcon> {
    const icon = this.container.createComponent(IonIcon);
    const element: HTMLElement = icon.location.nativeElement;
    icon.setInput('name', 'fas-circle-exclamation');
    icon.setInput('color', 'danger');
    element.classList.add('core-input-required-asterisk');
    element.role = 'img';
    element.ariaLabel = this.requiredLabel;
    this.element.append(element);

    return icon;
  }
}
