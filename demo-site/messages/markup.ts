import { html } from '../core/html.ts';

/** A plain text as markup: with its lines, and links that can be tapped. */
export function markupOf(text: string): string {
  return html`${text}`.text
    .replace(/\bhttps?:\/\/[^\s<>]+[^\s<>.,;:!?)]/g, '<a href="$&">$&</a>')
    .replace(/\r?\n/g, '<br>');
}
