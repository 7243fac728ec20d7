import type { CoreSiteListing } from '../../src/services/sites/app-services.contract.ts';

/** What the site finder knows. The address is a copy of the demo site. */
export const listings: (CoreSiteListing & { color: string })[] = [
  { url: 'school', name: 'SMA Nusantara', city: 'Jakarta', countrycode: 'ID', color: '#0b6b5d' },
  {
    url: 'bahari',
    name: 'SMK Bahari Makassar',
    alias: 'SMK Pelayaran',
    city: 'Makassar',
    countrycode: 'ID',
    color: '#245872',
  },
  { url: 'merapi', name: 'SMA Merapi', city: 'Yogyakarta', countrycode: 'ID', color: '#b5532f' },
  {
    url: 'cendrawasih',
    name: 'SMP Cendrawasih',
    city: 'Jayapura',
    countrycode: 'ID',
    color: '#7a3b69',
  },
  { url: 'toba', name: 'SMA Danau Toba', city: 'Balige', countrycode: 'ID', color: '#2f6f8f' },
  {
    url: 'borobudur',
    name: 'Universitas Terbuka Borobudur, Fakultas Keguruan dan Ilmu Pendidikan',
    alias: 'FKIP Borobudur',
    city: 'Magelang',
    countrycode: 'ID',
    color: '#8a6d1d',
  },
  { url: 'komodo', name: 'SMA Komodo', city: 'Labuan Bajo', countrycode: 'ID', color: '#5c7a2e' },
  { url: 'kapuas', name: 'SMK Kapuas', city: 'Pontianak', countrycode: 'ID', color: '#3d4f9f' },
  { url: 'ubud', name: 'Sekolah Seni Ubud', city: 'Gianyar', countrycode: 'ID', color: '#a8432f' },
  { url: 'timor', name: 'Escola Lorosae', city: 'Dili', countrycode: 'TL', color: '#8c2f39' },
  { url: 'singapura', name: 'Sekolah Indonesia', countrycode: 'SG', color: '#c0392b' },
  { url: 'tanpa-kota', name: 'Rumah Belajar', color: '#4a5a60' },
];
