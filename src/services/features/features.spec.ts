import { InjectionToken, NgModule, provideAppInitializer } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';

import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';
import { CORE_FEATURES, CoreFeatures } from './features';

describe('CoreFeatures', () => {
  it('loads the features once, and again only after a failure', async () => {
    const started = vi.fn();
    const list = new InjectionToken<string[]>('list');

    @NgModule({
      imports: [CoreAppRootRoutesModule.forChild([{ path: 'notes', children: [] }])],
      providers: [
        { provide: list, useValue: 'of the notes', multi: true },
        provideAppInitializer(() => {
          throw new Error('One that fails');
        }),
        provideAppInitializer(started),
      ],
    })
    class FeaturesModule {}

    const loadModule = vi
      .fn()
      .mockRejectedValueOnce(new Error('No connection'))
      .mockResolvedValue(FeaturesModule);
    TestBed.configureTestingModule({
      providers: [
        provideRouter([{ path: 'login', children: [] }]),
        { provide: CORE_FEATURES, useValue: loadModule },
        { provide: list, useValue: 'of the app', multi: true },
      ],
    });

    await expect(CoreFeatures.load()).rejects.toThrow('No connection');
    await Promise.all([CoreFeatures.load(), CoreFeatures.load()]);

    expect(started).toHaveBeenCalledOnce();
    expect(loadModule).toHaveBeenCalledTimes(2);
    expect(CoreFeatures.collect(list)).toEqual(['of the app', 'of the notes']);
    expect(TestBed.inject(Router).config.map(({ path }) => path)).toEqual(['login', 'notes']);
  });
});
