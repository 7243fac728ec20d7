import { NgModule, provideAppInitializer } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';

import { CORE_SITE_SCHEMAS } from '@/services/db/schema';
import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';
import { CORE_FEATURES, CoreFeatures } from './features';

describe('CoreFeatures', () => {
  it('loads the features once, and again only after a failure', async () => {
    const started = vi.fn();
    const schema = (name: string) => ({ name, version: 1, tables: [] });

    @NgModule({
      imports: [CoreAppRootRoutesModule.forChild([{ path: 'notes', children: [] }])],
      providers: [
        { provide: CORE_SITE_SCHEMAS, useValue: [schema('Notes')], multi: true },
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
        { provide: CORE_SITE_SCHEMAS, useValue: [schema('App')], multi: true },
      ],
    });

    await expect(CoreFeatures.load()).rejects.toThrow('No connection');
    await Promise.all([CoreFeatures.load(), CoreFeatures.load()]);

    expect(started).toHaveBeenCalledOnce();
    expect(loadModule).toHaveBeenCalledTimes(2);
    expect(
      CoreFeatures.collect(CORE_SITE_SCHEMAS)
        .flat()
        .map(({ name }) => name),
    ).toEqual(['App', 'Notes']);
    expect(TestBed.inject(Router).config.map(({ path }) => path)).toEqual(['login', 'notes']);
  });
});
