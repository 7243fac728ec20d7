/** Prints texts as a PDF, one on each page. The first line is the heading. */
export function printPages(texts: string[]): Uint8Array {
  const font = 3;
  // Objects 1 to 3 are the catalog, the page tree and the font; then each text takes two, its page
  // and its content. Three texts have their pages at 4, 6 and 8.
  const pageIds = texts.map((_, index) => font + 1 + 2 * index);
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${texts.length}/Kids[${pageIds.map((id) => `${id} 0 R`).join(' ')}]>>`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    ...texts.flatMap((text, index) => {
      const content = linesOf(text);
      return [
        `<</Type/Page/Parent 2 0 R/MediaBox[0 0 420 595]/Resources<</Font<</F ${font} 0 R>>>>/Contents ${pageIds[index] + 1} 0 R>>`,
        `<</Length ${content.length}>>stream\n${content}\nendstream`,
      ];
    }),
  ];
  let file = '%PDF-1.4\n';
  // Each offset is taken before its object is added. Characters can be counted as bytes only
  // because the file is written as Latin-1.
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj${object}endobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  // One more than the objects, for the free entry 0 that opens the table.
  const size = objects.length + 1;
  const end = `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}trailer<</Size ${size}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF`;
  return Buffer.from(file + end, 'latin1');
}

function linesOf(text: string): string {
  // Backslashes and brackets would end or change a PDF string, so "a(b)" becomes "a\(b\)".
  const [heading, ...lines] = text
    .split('\n')
    .map((line) => `(${line.replace(/[\\()]/g, '\\$&')})`);
  return `BT /F 20 Tf 40 530 Td ${heading} Tj /F 13 Tf 0 -16 Td 22 TL ${lines.map((line) => `T* ${line} Tj`).join(' ')} ET`;
}
