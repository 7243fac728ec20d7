import { ApplicationRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';

import type { CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { TestAccounts } from '@/testing/accounts';
import { CoreCourseSectionComponent } from './course-section';

const sectionWith = (name: string) =>
  ({
    id: 1,
    name: 'Roots',
    course: 2,
    visible: 1,
    contents: [{ id: 7, course: 2, name, modname: 'page', indent: 0 }],
  }) as unknown as CoreCourseSectionData;

it('draws its activities, also when a newer answer comes while it prepares the first', async () => {
  await new TestAccounts().signIn('https://school.example', { release: '4.5' });
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(private readonly tell: IntersectionObserverCallback) {}
      observe(target: Element) {
        this.tell([{ isIntersecting: true, target }] as never, this as never);
      }
      unobserve() {}
      disconnect() {}
    },
  );
  const preparations: (() => void)[] = [];
  vi.spyOn(CoreCourseHelper, 'addHandlerDataForModules').mockImplementation(async (sections) => {
    await new Promise<void>((resolve) => preparations.push(resolve));
    return { sections, hasContent: true };
  });

  const fixture = TestBed.createComponent(CoreCourseSectionComponent);
  fixture.componentRef.setInput('section', sectionWith('Yesterday'));
  const app = TestBed.inject(ApplicationRef);
  app.attachView(fixture.componentRef.hostView);
  app.tick();
  await vi.waitFor(() => expect(preparations).toHaveLength(1));
  fixture.componentRef.setInput('section', sectionWith('Today'));
  app.tick();
  preparations[0]();
  await vi.waitFor(() => expect(preparations).toHaveLength(2));
  preparations[1]();
  await vi.waitFor(() => {
    app.tick();
    expect(fixture.nativeElement.querySelector('core-course-module')).toBeTruthy();
  });
});
