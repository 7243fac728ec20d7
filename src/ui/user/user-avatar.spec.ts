import { ComponentFixture, TestBed } from '@angular/core/testing';

import { CoreNetwork } from '@/platform/network';
import { CoreEvents } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { USER_PROFILE_PICTURE_UPDATED } from '@/services/user/user';
import { TestAccounts } from '@/testing/accounts';
import type { CoreUserAvatarUser } from './person';
import { CoreUserAvatarComponent } from './user-avatar';

const SITE = 'https://school.example';
const siti = {
  id: 7,
  fullname: 'Siti Rahmawati',
  profileimageurl: 'https://pictures.example/siti.png',
  courseid: 3,
};
const budi = { userid: 8, userfullname: 'Budi Santoso' };

let siteId: string;
let fixture: ComponentFixture<CoreUserAvatarComponent>;

async function show(inputs: Record<string, unknown>): Promise<void> {
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  fixture.detectChanges();
  await fixture.whenStable();
  fixture.changeDetectorRef.markForCheck();
  fixture.detectChanges();
  await fixture.whenStable();
}

/** What people see: the address of the picture, or the initials. */
function shown(): string | null | undefined {
  const element: HTMLElement = fixture.nativeElement;

  return (
    element.querySelector('.userpicture')?.getAttribute('src') ??
    element.querySelector<HTMLElement>('.userinitials')?.dataset['initials']
  );
}

beforeEach(async () => {
  siteId = await new TestAccounts().signIn(SITE);
  fixture = TestBed.createComponent(CoreUserAvatarComponent);
});

afterEach(() => vi.restoreAllMocks());

it('keeps nothing of one person when it shows the next', async () => {
  await show({ user: siti });
  expect(shown()).toBe(siti.profileimageurl);

  await show({ user: budi });
  expect(shown()).toBe('BS');
  fixture.nativeElement.querySelector('[role=button]').click();
  expect(CoreNavigator.navigateToSitePath).toHaveBeenCalledWith('user', {
    params: { userId: 8, courseId: undefined },
    siteId,
  });
});

it('takes a new picture of this person only, on this site only', async () => {
  await show({ user: siti });
  const update = (userId: number, id: string) =>
    CoreEvents.trigger(USER_PROFILE_PICTURE_UPDATED, { userId, picture: `${SITE}/new.png` }, id);
  update(8, siteId);
  update(7, 'other');
  await show({ checkOnline: false });
  expect(shown()).toBe(siti.profileimageurl);

  update(7, siteId);
  await show({});
  expect(shown()).toBe(`${SITE}/new.png`);
});

it.each([
  [
    'the picture that a site has for everybody',
    { user: { ...siti, profileimageurl: `${SITE}/theme/image.php/x/core/1/u/f1` } },
  ],
  ['the person of a stored account', { site: { id: 'a', userId: 7, fullname: 'Siti Rahmawati' } }],
])('shows initials for %s', async (_, inputs) => {
  await show(inputs);
  expect(shown()).toBe('SR');
});

it('lets a tap pass when there is no profile to open', async () => {
  await show({ user: { fullname: 'Siti' } });
  expect(fixture.nativeElement.querySelector('[role=button]')).toBeNull();
});

it.each<[Partial<CoreUserAvatarUser>, boolean, boolean]>([
  [{ lastaccess: 200 }, true, true],
  [{ lastaccess: 400 }, true, false],
  [{ lastaccess: 10, isonline: 0 }, true, false],
  [{ isonline: true }, true, true],
  [{ isonline: true }, false, false],
  [{}, true, false],
])(
  'tells who is online: %j, connected: %s',
  async ({ lastaccess, ...user }, connected, expected) => {
    vi.spyOn(CoreNetwork, 'isOnline').mockReturnValue(connected);
    const seconds = lastaccess && Date.now() / 1000 - lastaccess;
    await show({ user: { fullname: 'Siti', lastaccess: seconds, ...user } });

    expect(fixture.componentInstance.isOnline()).toBe(expected);
  },
);
