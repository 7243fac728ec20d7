import { NgComponentOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject, OnInit, Type } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

import { CoreBackButton } from '@/ui/back-button/back-button';
import type { GallerySection } from './sections';

/** Shows one section or all of them, light or dark, in both directions. */
@Component({
  selector: 'page-gallery',
  templateUrl: './gallery-page.html',
  styleUrl: './gallery-page.scss',
  imports: [
    CoreBackButton,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
    NgComponentOutlet,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryPage implements OnInit {
  private readonly route = inject(ActivatedRoute);

  sections: { title: string; component: Type<unknown> }[] = [];

  async ngOnInit(): Promise<void> {
    const sections: GallerySection[] = this.route.snapshot.data['sections'];
    this.sections = await Promise.all(
      sections.map(async ({ title, load }) => ({ title, component: await load() })),
    );
  }

  switchScheme(): void {
    document.documentElement.classList.toggle('scheme-dark');
  }

  /** As with another language, all that is shown is made anew. */
  switchDirection(): void {
    document.dir = document.dir === 'rtl' ? 'ltr' : 'rtl';
    const { sections } = this;
    this.sections = [];
    setTimeout(() => (this.sections = sections));
  }
}
