const PAGE_EVENTS = ['ionViewWillEnter', 'ionViewDidEnter', 'ionViewWillLeave', 'ionViewDidLeave'];

/** Tells what is shown inside a page, such as a tab, when that page comes or goes. */
export class InnerPages {
  private readonly outerPage: Element | null | undefined;
  private readonly listeners = new AbortController();
  /** The first time, what is inside enters by itself. */
  private wasOuterPageLeft = false;

  constructor(
    outlet: Element,
    private readonly findShown: () => Element | null | undefined,
  ) {
    this.outerPage = outlet.parentElement?.closest('ion-router-outlet > *, core-tab');
    PAGE_EVENTS.forEach((name) =>
      this.outerPage?.addEventListener(name, ({ type }) => this.forward(type), {
        signal: this.listeners.signal,
      }),
    );
  }

  stop(): void {
    this.listeners.abort();
  }

  enter(page = this.findShown()): void {
    send(page, 'ionViewWillEnter');
    send(page, 'ionViewDidEnter');
  }

  leave(page = this.findShown()): void {
    send(page, 'ionViewWillLeave');
    send(page, 'ionViewDidLeave');
  }

  private forward(type: string): void {
    this.wasOuterPageLeft ||= type === 'ionViewWillLeave';
    if (this.wasOuterPageLeft) {
      send(this.findShown(), type);
    }
  }
}

function send(page: Element | null | undefined, type: string): void {
  page?.dispatchEvent(new CustomEvent(type));
}
