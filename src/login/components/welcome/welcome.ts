import { ChangeDetectionStrategy, Component } from '@angular/core';

/** Greets people who aren't signed in anywhere yet, with the app's logo. What it says stands inside it. */
@Component({
  selector: 'core-login-welcome',
  templateUrl: './welcome.html',
  styleUrl: './welcome.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreLoginWelcomeComponent {}
