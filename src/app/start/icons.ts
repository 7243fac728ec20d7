import { CoreConstants } from '@/services/constants';
import { addIconPictures } from '../icons';

export function addIcons(): void {
  addIconPictures(CoreConstants.CONFIG.iconsPrefixes);
}
