import { CoreUrl } from '@/services/text/url';

/** What an address of the app's own schemes may begin with, behind the scheme. */
export type CustomUrlForm = '' | 'link=' | 'token=';

/** Whether the text is an address of the app's own schemes. Browsers know them with "web+" in front. */
export function isCustomUrl(text: string, form: CustomUrlForm = ''): boolean {
  return prefixOf(form).test(text);
}

export function withoutPrefix(url: string, form: CustomUrlForm = ''): string {
  return url.replace(prefixOf(form), '');
}

function prefixOf(form: CustomUrlForm): RegExp {
  const schemes = CoreUrl.getAppSchemes().join('|');
  // Where a user name follows, browsers encode what stands before its "@".
  const start = form.replace('=', '(?:=|%3D)');

  return new RegExp(`^\\s*(?:web\\+)?(?:${schemes})://${start}`, 'i');
}
