import { inject, Injectable, Injector, Type } from '@angular/core';
import type {
  ModalController,
  ModalOptions,
  PopoverController,
  PopoverOptions,
} from '@ionic/angular';

import { makeSingleton } from '@/platform/singleton';

type Overlay = HTMLIonModalElement | HTMLIonPopoverElement;

interface KitController<Options, Element> {
  create(options: Options): Promise<Element>;
  getTop(): Promise<Element | undefined>;
  dismiss(data?: unknown, role?: string, id?: string): Promise<boolean>;
}

/** The kit's controller of one kind of overlay. Its code loads when the first one opens. */
abstract class UiOverlaysProvider<Options, Element extends Overlay> {
  private readonly injector = inject(Injector);
  private controller?: KitController<Options, Element>;

  /** For `CoreModals` and `CorePopovers`: makes an overlay, which `present()` shows. */
  async create(options: Options): Promise<Element> {
    return (await this.load()).create(options);
  }

  /** The one on top, with its `id`, if any is open. */
  async getTop(): Promise<Element | undefined> {
    return this.controller?.getTop();
  }

  /** Closes the one on top, or the one with this id. Whoever opened it gets the value. */
  async dismiss(value?: unknown, role?: string, id?: string): Promise<boolean> {
    // The kit fails when nothing is open, as after two taps on "close".
    return (await this.controller?.dismiss(value, role, id).catch(() => false)) ?? false;
  }

  protected abstract loadClass(): Promise<Type<KitController<Options, Element>>>;

  private async load(): Promise<KitController<Options, Element>> {
    const controllerClass = await this.loadClass();

    return (this.controller ??= Injector.create({
      providers: [{ provide: controllerClass }],
      parent: this.injector,
    }).get(controllerClass));
  }
}

@Injectable({ providedIn: 'root' })
export class UiModalsProvider extends UiOverlaysProvider<ModalOptions, HTMLIonModalElement> {
  protected async loadClass(): Promise<Type<ModalController>> {
    return (await import('@ionic/angular/modal-controller')).ModalController;
  }
}

@Injectable({ providedIn: 'root' })
export class UiPopoversProvider extends UiOverlaysProvider<PopoverOptions, HTMLIonPopoverElement> {
  protected async loadClass(): Promise<Type<PopoverController>> {
    return (await import('@ionic/angular/popover-controller')).PopoverController;
  }
}

/** For the components shown in modals: they close themselves with it. `CoreModals` opens them. */
export const UiModals = makeSingleton(UiModalsProvider);

/** For the components shown in popovers: they close themselves with it. `CorePopovers` opens them. */
export const UiPopovers = makeSingleton(UiPopoversProvider);
