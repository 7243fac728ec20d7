import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  inject,
  NgZone,
  provideZoneChangeDetection,
  viewChild,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import {
  IonApp,
  IonButton,
  IonContent,
  IonFooter,
  IonHeader,
  IonInput,
  IonItem,
  IonItemDivider,
  IonLabel,
  IonList,
  IonRouterOutlet,
  IonTextarea,
  IonTitle,
  IonToolbar,
  NavController,
  provideIonicAngular,
} from '@ionic/angular';

/** What the app's speed is compared with: pages that do nothing else. This one is for signing in. */
@Component({
  selector: 'page-bare',
  template: `
    <ion-header>
      <ion-toolbar><ion-title>Sign in</ion-title></ion-toolbar>
    </ion-header>
    <ion-content class="ion-padding">
      <ion-input label="User name" name="name" [(ngModel)]="name" />
      <ion-input label="Password" name="password" type="password" [(ngModel)]="password" />
      <ion-button expand="block">Sign in</ion-button>
    </ion-content>
  `,
  imports: [FormsModule, IonButton, IonContent, IonHeader, IonInput, IonTitle, IonToolbar],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class BarePage {
  name = '';
  password = '';
}

/** The rows of a long course: an icon, a name and a button each, in sections. */
@Component({
  selector: 'page-rows',
  template: `
    <ion-header>
      <ion-toolbar><ion-title>Course</ion-title></ion-toolbar>
    </ion-header>
    <ion-content>
      <ion-list>
        @for (section of sections; track section) {
          <ion-item-divider
            ><ion-label
              ><h2>Section {{ section }}</h2></ion-label
            ></ion-item-divider
          >
          @for (row of rows; track row) {
            <ion-item button>
              <img slot="start" width="24" height="24" alt="" [src]="icon" />
              <ion-label
                ><h3>Activity {{ section }}.{{ row }}</h3></ion-label
              >
              <ion-button slot="end" fill="outline">Mark as done</ion-button>
            </ion-item>
          }
        }
      </ion-list>
    </ion-content>
  `,
  imports: [
    IonButton,
    IonContent,
    IonHeader,
    IonItem,
    IonItemDivider,
    IonLabel,
    IonList,
    IonTitle,
    IonToolbar,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class RowsPage {
  readonly sections = numbersTo(30);
  readonly rows = numbersTo(10);
  readonly icon =
    'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1 1"><path d="M0 0h1v1z"/></svg>';
}

/** Sixty grades with all that they tell. */
@Component({
  selector: 'page-table',
  template: `
    <ion-header>
      <ion-toolbar><ion-title>Grades</ion-title></ion-toolbar>
    </ion-header>
    <ion-content>
      <table>
        @for (row of rows; track row) {
          <tr style="height: 44px">
            <th>Test {{ row }}</th>
            @for (column of columns; track column) {
              <td>{{ row * column }} %</td>
            }
          </tr>
        }
      </table>
    </ion-content>
  `,
  imports: [IonContent, IonHeader, IonTitle, IonToolbar],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class TablePage {
  readonly rows = numbersTo(60);
  readonly columns = numbersTo(7);
}

/** The newest messages of a conversation, and a field to write with. It opens at its end. */
@Component({
  selector: 'page-chat',
  template: `
    <ion-header>
      <ion-toolbar><ion-title>Chat</ion-title></ion-toolbar>
    </ion-header>
    <ion-content>
      @for (message of messages; track message) {
        <div class="bubble">
          <p>Message {{ message }}: the bus leaves at half past six, from the gate.</p>
          <small>10:{{ message }}</small>
        </div>
      }
    </ion-content>
    <ion-footer>
      <ion-toolbar><ion-textarea aria-label="Message" [(ngModel)]="text" /></ion-toolbar>
    </ion-footer>
  `,
  styles:
    '.bubble { margin: 8px 16px; padding: 8px 12px; border: 1px solid; border-radius: 10px; }',
  imports: [FormsModule, IonContent, IonFooter, IonHeader, IonTextarea, IonTitle, IonToolbar],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class ChatPage implements AfterViewInit {
  readonly messages = numbersTo(50);
  text = '';

  private readonly content = viewChild.required(IonContent);

  async ngAfterViewInit(): Promise<void> {
    await this.content().scrollToBottom();
  }
}

/** A page of five questions, with what the app shows around them. */
@Component({
  selector: 'page-questions',
  template: `
    <ion-header>
      <ion-toolbar><ion-title>Quiz</ion-title></ion-toolbar>
    </ion-header>
    <ion-content class="ion-padding">
      <form>
        @for (question of questions; track question) {
          <section class="question">
            <header>
              <h2>Question {{ question }}</h2>
              <p>Not yet answered</p>
              <p>Marked out of 1.00</p>
            </header>
            @if (question % 2) {
              <p>3 crabs have 2 snails each for lunch. How many snails is that?</p>
              <label>Answer <input type="text" autocomplete="off" /></label>
            } @else {
              <p>How many legs do 3 crabs have? Claws count.</p>
              <fieldset>
                <legend>Choose one:</legend>
                @for (option of options; track option) {
                  <label
                    ><input type="radio" [name]="question" [value]="option" /> {{ option }}</label
                  >
                }
              </fieldset>
            }
          </section>
        }
      </form>
      <ion-button fill="outline">Previous</ion-button>
      <ion-button>Next</ion-button>
    </ion-content>
  `,
  imports: [IonButton, IonContent, IonHeader, IonTitle, IonToolbar],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class QuestionsPage {
  readonly questions = numbersTo(5);
  readonly options = [24, 30, 36];
}

/** The posts of a long discussion: who has written what. */
@Component({
  selector: 'page-posts',
  template: `
    <ion-header>
      <ion-toolbar><ion-title>Discussion</ion-title></ion-toolbar>
    </ion-header>
    <ion-content>
      @for (post of posts; track post) {
        <article>
          <strong>Made Pratama</strong>
          <p>Fri, 25 Dec 2026, 10:{{ post }} AM</p>
          <p>I saw five cormorants on one branch from the tower at 7:{{ post }}.</p>
          <ion-button fill="clear">Reply</ion-button>
        </article>
      }
    </ion-content>
  `,
  imports: [IonButton, IonContent, IonHeader, IonTitle, IonToolbar],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class PostsPage {
  readonly posts = numbersTo(200);
}

/** The entries of a database, as a teacher has laid them out. */
@Component({
  selector: 'page-entries',
  template: `
    <ion-header>
      <ion-toolbar><ion-title>What lives here</ion-title></ion-toolbar>
    </ion-header>
    <ion-content>
      <div class="row">
        @for (entry of entries; track entry) {
          <div class="column">
            <div class="card">
              <img alt="A water monitor" [src]="picture" />
              <div>
                <strong>Water monitor {{ entry }}</strong
                ><br />
                <em>Varanus salvator</em>
              </div>
              <ion-button fill="clear" aria-label="Open the entry">›</ion-button>
            </div>
          </div>
        }
      </div>
    </ion-content>
  `,
  styles: `
    .row {
      display: flex;
      flex-wrap: wrap;
    }
    .column {
      box-sizing: border-box;
      width: 50%;
      padding: 8px;
    }
    .card {
      border: 1px solid;
      border-radius: 10px;
    }
    img {
      width: 100%;
    }
  `,
  imports: [IonButton, IonContent, IonHeader, IonTitle, IonToolbar],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class EntriesPage {
  readonly entries = numbersTo(25);
  readonly picture =
    'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 3 2"><path d="M0 0h3v2z"/></svg>';
}

const numbersTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1);

@Component({
  selector: 'app-root',
  template: `<ion-app><ion-router-outlet /></ion-app>`,
  imports: [IonApp, IonRouterOutlet],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class BareApp {
  constructor() {
    const navigation = inject(NavController);
    const zone = inject(NgZone);
    Object.assign(window, {
      openPage: (path: string) => zone.run(() => navigation.navigateForward(path)),
      leavePage: () => zone.run(() => navigation.navigateBack('/')),
    });
  }
}

void bootstrapApplication(BareApp, {
  providers: [
    provideZoneChangeDetection(),
    provideIonicAngular(),
    provideRouter([
      { path: 'rows', component: RowsPage },
      { path: 'table', component: TablePage },
      { path: 'chat', component: ChatPage },
      { path: 'questions', component: QuestionsPage },
      { path: 'posts', component: PostsPage },
      { path: 'entries', component: EntriesPage },
      { path: '**', component: BarePage },
    ]),
  ],
});
void navigator.serviceWorker.register('sw.js');
