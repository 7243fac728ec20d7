import { Pipe, PipeTransform } from '@angular/core';

const ADDRESS = /https?:\/\/[^\s<>"']*[^\s<>"'.,;:!?)]/gi;

/** Makes links of the bare web addresses in markup. */
@Pipe({ name: 'coreCreateLinks' })
export class CoreCreateLinksPipe implements PipeTransform {
  transform(html: string): string {
    const { body } = new DOMParser().parseFromString(html, 'text/html');
    const walker = document.createTreeWalker(body, NodeFilter.SHOW_TEXT);
    const texts: Text[] = [];
    while (walker.nextNode()) {
      const text = walker.currentNode as Text;
      if (!text.parentElement?.closest('a, script, style, textarea')) {
        texts.push(text);
      }
    }
    texts.forEach(linkAddresses);

    return body.innerHTML;
  }
}

function linkAddresses(text: Text): void {
  // From the end, so that the places of the others stay as they are.
  for (const { 0: address, index } of [...text.data.matchAll(ADDRESS)].reverse()) {
    const link = document.createElement('a');
    link.href = address;
    link.textContent = address;
    text.splitText(index + address.length);
    text.splitText(index).replaceWith(link);
  }
}
