import type { AddonModDataField } from '../data.contract';

/** Where the teacher has made no layout: a row with what tells an entry from others. A tap on it opens the entry. */
export function listTemplate(fields: AddonModDataField[]): string {
  const picture = fields.find(({ type }) => type === 'picture');
  const [title, ...others] = fields.filter(({ type }) => !['picture', 'file'].includes(type));

  return `<div class="addon-data-row">
    ${picture ? `<div class="addon-data-thumbnail">${markOf(picture)}</div>` : ''}
    <div><strong>${title ? markOf(title) : '##user##'}</strong>
    ${others
      .slice(0, 2)
      .map((field) => `<div class="text-muted">${markOf(field)}</div>`)
      .join('')}
    <div class="text-muted">##approvalstatus##</div></div>##more##</div>`;
}

/** All fields below each other, and who has written them. */
export function singleTemplate(fields: AddonModDataField[]): string {
  const rows = fields.map((field) => {
    const name = document.createElement('dt');
    name.textContent = field.name;

    return `${name.outerHTML}<dd>${markOf(field)}</dd>`;
  });

  return `<dl>${rows.join('')}</dl>
    <div class="addon-data-author">##userpicture## <div>##user##<br>##timemodified##</div></div>`;
}

/** Whatever the field is called. */
const markOf = ({ id }: AddonModDataField) => `[[#${id}]]`;
