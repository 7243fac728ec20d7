import type { ActivatedRouteSnapshot } from '@angular/router';

import { type CoreItemsPage, CorePagedItemsSource } from '@/services/lists/paged-items-source';
import { CoreSwipeItemsNavigator } from '@/services/lists/swipe-items-navigator';
import type { dayjs } from '@/services/time/dayjs';
import type { AddonCalendarEvent } from '../event';

/** Names a day: 12202026 is 20 December 2026. */
export const dayKey = (date: dayjs.Dayjs) => date.format('MMDDYYYY');

/** The events of one day as the day's page shows them, so that one can swipe from one to the next. */
export class AddonCalendarEventsSource extends CorePagedItemsSource<AddonCalendarEvent> {
  private events: AddonCalendarEvent[] = [];

  constructor(private readonly date: string) {
    super();
  }

  setEvents(events: AddonCalendarEvent[]): void {
    this.events = events;
  }

  async loadPageItems(): Promise<CoreItemsPage<AddonCalendarEvent>> {
    return { items: [...this.events] };
  }

  getItemPath({ id }: AddonCalendarEvent): string {
    return String(id);
  }

  override getItemQueryParams(): { date: string } {
    return { date: this.date };
  }
}

export class AddonCalendarEventsSwipeItemsManager extends CoreSwipeItemsNavigator<
  AddonCalendarEvent,
  AddonCalendarEventsSource
> {
  protected override getSelectedItemPathFromRoute(route: ActivatedRouteSnapshot): string {
    return route.params['id'];
  }
}
