import type { CoreLocalFile } from './utils';

/** Whether a file lies on this device. Those of a site come as records with an address. */
export const isLocalFile = (file: object): file is CoreLocalFile =>
  'fullPath' in file && 'name' in file;
