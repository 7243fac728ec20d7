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
  return new RegExp(`^\\s*(?:web\\+)?(?:${CoreUrl.getAppSchemes().join('|')})://${form}`, 'i');
}
