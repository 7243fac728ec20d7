import { ChangeDetectionStrategy, Component } from '@angular/core';
import { FormControl } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';

import { CoreSites } from '@/services/sites/sites';
import { CoreForms } from '@/services/util/forms';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';

const COURSE_TEXT = `<h3>Water in a closed cycle</h3>
<p style="color:#000000">Heat a glass of water to <strong>100 °C</strong> and hold a <em>cold</em> plate above it. Its surface is \\(\\pi r^2\\).</p>
<ul><li>What do you see on the plate?</li><li>Where does it come from?<ol><li>Explain it in your own words.</li></ol></li></ul>
<p><img src="assets/img/icon-192.png" alt="Our school" width="48"> Write to <a class="teacher" href="mailto:siti@school.example">Siti</a>.</p>
<table class="generaltable"><caption>Results</caption><thead><tr><th scope="col">Minutes</th><th scope="col">Temperature</th></tr></thead>
<tbody><tr><td>0</td><td>21 °C</td></tr><tr><td>5</td><td>78 °C</td></tr></tbody></table>
<pre><code>if (water.isBoiling) { stove.off(); }</code></pre>
<details><summary>A hint</summary>Touch the plate.</details>`;

/** A long text from a course, an empty field whose draft is kept, and one that can't be changed. */
@Component({
  selector: 'gallery-editor',
  template: `
    <form #form (submit)="$event.preventDefault()">
      <core-rich-text-editor
        name="essay"
        placeholder="Write your answer"
        elementId="essay"
        contextLevel="module"
        autoSave
        [contextInstanceId]="7"
        [control]="answer"
        (contentChanged)="changes = changes + 1"
      />
      <p>
        <ion-button (click)="end(form, true)">Send</ion-button>
        <ion-button fill="clear" (click)="end(form, false)">Give up</ion-button>
      </p>
      <core-rich-text-editor name="course" [control]="course" />
    </form>
    <h2>Not to be changed</h2>
    <core-rich-text-editor [control]="locked" />
    <p id="changes">{{ changes }} changes</p>
    <pre id="data"></pre>
  `,
  styles: `
    form {
      display: grid;
      gap: var(--space-4);
    }
    h2 {
      margin-block: var(--space-6) var(--space-2);
    }
    pre {
      white-space: pre-wrap;
    }
  `,
  imports: [CoreRichTextEditorComponent, IonButton],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryEditorComponent {
  readonly answer = new FormControl<string | null>(null);
  readonly course = new FormControl<string | null>(COURSE_TEXT);
  readonly locked = new FormControl({ value: '<p>Handed in on Monday.</p>', disabled: true });
  changes = 0;

  end(form: HTMLFormElement, isSent: boolean): void {
    const siteId = CoreSites.getCurrentSiteId();
    if (isSent) {
      document.getElementById('data')!.textContent = JSON.stringify(
        CoreForms.getDataFromForm(form),
      );
      CoreForms.triggerFormSubmittedEvent(form, true, siteId);
    } else {
      CoreForms.triggerFormCancelledEvent(form, siteId);
    }
  }
}
