import { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import { CoreWait } from '@/services/util/wait';

export interface GalleryPerson {
  id: number;
  fullname: string;
}

const FIRST_NAMES = ['Ayu', 'Budi', 'Citra', 'Dewi', 'Eko', 'Fitri', 'Gilang', 'Hana', 'Indra'];
const LAST_NAMES = ['Wijaya', 'Santoso', 'Lestari', 'Nugroho', 'Rahmawati', 'Siregar', 'Putri'];
const ALL = 63;
const ON_A_PAGE = 25;

export class GalleryPeopleSource extends CoreSiteItemsSource<GalleryPerson> {
  protected async readPage(page: number) {
    await CoreWait.wait(200);
    const start = page * ON_A_PAGE;
    const items = Array.from({ length: Math.min(ON_A_PAGE, ALL - start) }, (_, index) => {
      const number = start + index;
      const names = [FIRST_NAMES[number % 9], LAST_NAMES[number % 7]];
      return { id: number + 1, fullname: names.join(' ') };
    });

    return { items, hasMoreItems: start + ON_A_PAGE < ALL };
  }

  getItemPath({ id }: GalleryPerson): string {
    return String(id);
  }
}
