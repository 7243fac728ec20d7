/*
 * Checks what a listing shows for three cases: everything allowed, some parts switched off, and a
 * listing that has nothing but its address.
 */
import type { CoreSiteFinderSettings } from '@/services/constants';
import { extendCoreLoginSiteInfo } from './site-listing';

const settings: CoreSiteFinderSettings = {
  displaysitename: true,
  displayimage: true,
  displayalias: true,
  displaycity: true,
  displaycountry: true,
  displayurl: true,
  defaultimageurl: 'own.png',
};
const site = {
  url: 'https://school.example/lms',
  name: 'SMK Bahari',
  alias: 'Pelayaran',
  city: 'Makassar',
  countrycode: 'ID',
  imageurl: 'https://finder.example/defaultsitelisting-color.png',
};

describe('A listed site', () => {
  it('shows what it has, as far as the settings let it', () => {
    expect(extendCoreLoginSiteInfo(site, settings)).toMatchObject({
      noProtocolUrl: 'school.example/lms',
      title: 'SMK Bahari (Pelayaran)',
      location: 'Makassar - Indonesia',
      imageurl: 'own.png',
    });

    const hidden = { displaysitename: false, displaycountry: false, displayurl: false };
    // This name doesn't end like a default picture, so the site keeps its own picture although the
    // settings name another one.
    const imageurl = 'https://finder.example/bahari.png';
    expect(
      extendCoreLoginSiteInfo({ ...site, imageurl }, { ...settings, ...hidden }),
    ).toMatchObject({ noProtocolUrl: '', title: 'Pelayaran', location: 'Makassar', imageurl });

    // Name, alias, city and country are all missing here, and the texts must then be empty
    // strings, not undefined.
    const unnamed = extendCoreLoginSiteInfo({ url: site.url }, settings);
    expect(unnamed).toMatchObject({ title: '', location: '' });
  });
});
