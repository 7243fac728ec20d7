import { ApplicationRef, createComponent, type Injector } from '@angular/core';

import { CoreSites } from '@/services/sites/sites';
import type { SiteFileOwner } from '../external-content/site-file';
import { CoreH5PPlayerComponent } from '../h5p-player/h5p-player';

/** Puts the app's own players in place of frames with interactive contents. Answers what ends them. */
export function showPlayers(
  frames: HTMLIFrameElement[],
  { component, componentId }: SiteFileOwner,
  elementInjector: Injector,
): () => void {
  const app = elementInjector.get(ApplicationRef);
  // Whoever isn't signed in sees the site's player.
  const players = (CoreSites.getCurrentSite() ? frames : []).map((frame) => {
    const environmentInjector = app.injector;
    const player = createComponent(CoreH5PPlayerComponent, {
      environmentInjector,
      elementInjector,
    });
    player.setInput('src', frame.src);
    player.setInput('component', component);
    player.setInput('componentId', componentId);
    frame.replaceWith(player.location.nativeElement);
    app.attachView(player.hostView);

    return player;
  });

  return () => players.forEach((player) => player.destroy());
}
