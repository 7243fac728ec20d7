import { Injectable } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { makeSingleton } from './singleton';

@Injectable({ providedIn: 'root' })
class GreetingProvider {
  name = 'Sari';

  greet(): string {
    return `Hello ${this.name}`;
  }
}

@Injectable()
class PoliteGreetingProvider extends GreetingProvider {
  override greet(): string {
    return `Good morning ${this.name}`;
  }
}

const Greeting = makeSingleton(GreetingProvider);

describe('makeSingleton', () => {
  it('reads, calls and writes the service, and can be spied on', () => {
    Greeting.name = 'Budi';
    expect(TestBed.inject(GreetingProvider).greet()).toBe('Hello Budi');

    vi.spyOn(Greeting, 'greet').mockReturnValue('mocked');
    expect(Greeting.greet()).toBe('mocked');
  });

  it('starts anew in the next test, with the subclass that a provider puts in its place', () => {
    TestBed.configureTestingModule({
      providers: [{ provide: GreetingProvider, useClass: PoliteGreetingProvider }],
    });
    expect(Greeting.greet()).toBe('Good morning Sari');
  });
});
