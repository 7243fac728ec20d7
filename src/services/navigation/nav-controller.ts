import { Location } from '@angular/common';
import { inject, Injectable } from '@angular/core';
import {
  NavigationCancel,
  NavigationCancellationCode,
  NavigationSkipped,
  NavigationStart,
  Router,
  UrlSerializer,
  UrlTree,
} from '@angular/router';
import type { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';

import { changePagesInTurn, membersOf, pageBelow, stackIdOf } from './framework';
import { CoreNavigationHistory } from './history';
import { MAIN_MENU_PATH, pathOf } from './paths';

/**
 * Ionic's controller, which keeps the living pages of every outlet, corrected where it goes wrong beside a browser's
 * history: its way back adds entries, and it misjudges the browser's buttons, redirects and replaced pages.
 */
@Injectable({ providedIn: 'root' })
export class CoreNavController extends NavController {
  private readonly history = inject(CoreNavigationHistory);
  private readonly ngRouter = inject(Router);
  private readonly members = membersOf(this);

  private isBrowserMove = false;
  private isRedirected = false;
  /** How the running navigation is to look. */
  private look = this.currentLook();

  constructor() {
    super(inject(Platform), inject(Location), inject(UrlSerializer), inject(Router));

    // Ionic's own subscription came first, so this one has the last word.
    this.ngRouter.events.subscribe((event) => {
      if (event instanceof NavigationStart) {
        this.start(event);
      } else if (event instanceof NavigationCancel) {
        this.isRedirected = event.code === NavigationCancellationCode.Redirect;
        if (this.isRedirected) {
          Object.assign(this.members, this.look);
        } else if (event.code !== NavigationCancellationCode.SupersededByNewNavigation) {
          this.members.direction = 'auto';
        }
      } else if (event instanceof NavigationSkipped) {
        this.members.direction = 'auto';
      }
    });
  }

  /** The header's back button, the hardware key and the swipe from the edge end here. */
  override navigateBack(
    url: string | UrlTree | unknown[],
    options: NonNullable<Parameters<NavController['navigateBack']>[1]> = {},
  ): Promise<boolean> {
    const path = typeof url === 'string' ? this.pathBelow(pathOf(url)) : undefined;
    const index = this.history.findBefore((earlier) => earlier === path);
    if (index === undefined) {
      return super.navigateBack(path ?? url, options);
    }

    this.setDirection('back', options.animated, options.animationDirection, options.animation);
    return this.history.moveTo(index);
  }

  /** Called by an outlet that is about to change its page. */
  override setTopOutlet(outlet: IonRouterOutlet): void {
    super.setTopOutlet(outlet);
    changePagesInTurn(this.members.topOutlet!);
  }

  /** Called by an outlet as it changes its page. */
  override consumeTransition(): ReturnType<NavController['consumeTransition']> {
    this.aimReplacement();

    return super.consumeTransition();
  }

  private start(event: NavigationStart): void {
    if (this.isRedirected) {
      this.isRedirected = false;
      this.members.guessDirection = this.members.guessAnimation = this.look.guessDirection;
      return;
    }

    this.isBrowserMove = event.navigationTrigger === 'popstate';
    if (this.isBrowserMove) {
      const direction = this.history.isMovingBack() ? 'back' : 'forward';
      this.members.guessDirection = this.members.guessAnimation = direction;
    }
    this.look = this.currentLook();

    if (this.history.isMovingToClosedEntry(event)) {
      void this.ngRouter.navigateByUrl(MAIN_MENU_PATH, { replaceUrl: true });
    }
  }

  private currentLook() {
    const { direction, animated, guessDirection } = this.members;

    return { direction, animated, guessDirection };
  }

  /**
   * A list that was shown beside its item gives the item's path as its own. When that item has become a page on top of
   * it, the way back leads to the list itself.
   */
  private pathBelow(path: string): string {
    const { topOutlet } = this.members;
    const isShown = path === pathOf(this.ngRouter.url);

    return (isShown && topOutlet && pageBelow(topOutlet)?.url) || path;
  }

  /**
   * For a navigation that replaces the page, Ionic destroys the newest page of all tabs. Only the page shown may go,
   * and only for one of the same tab. The browser's own moves look like replacements too, but replace nothing.
   */
  private aimReplacement(): void {
    const navigation = this.ngRouter.currentNavigation();
    const outlet = this.members.topOutlet;
    if (!navigation?.extras.replaceUrl || !outlet) {
      return;
    }

    const { views, activeView } = outlet.stackCtrl;
    const target = navigation.finalUrl?.toString() ?? '';
    if (this.isBrowserMove || !activeView || stackIdOf(outlet, target) !== activeView.stackId) {
      navigation.extras.replaceUrl = false;
    } else {
      views.push(...views.splice(views.indexOf(activeView), 1));
    }
  }
}
