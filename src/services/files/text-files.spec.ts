import { CoreFileHelper } from './file-helper';

const SITE = 'https://school.example/a+b';
const FOLDER = `${SITE}/pluginfile/7/mod_wiki/attachments/3`;
const files = [
  {
    filename: 'photo 1.png',
    filepath: '/sub/',
    fileurl: `${FOLDER}/sub/photo%201.png?forcedownload=1`,
  },
  { filename: 'photo.png', filepath: '/', fileurl: `${FOLDER}/photo.png` },
];

describe('Files in texts that are edited', () => {
  it.each([
    '',
    '<p>No files: $& $1</p>',
    '<img src="@@PLUGINFILE@@/sub/photo%201.png"><a href="@@PLUGINFILE@@/photo.png?time=1&amp;x=2">$&</a>',
    `<img src="${SITE}/pluginfile/8/mod_wiki/attachments/3/photo.png">`,
    `<img src="@@PLUGINFILE@@/a.png"><img src="${FOLDER}0/photo.png">`,
    `<img src="@@PLUGINFILE@@/photo.png"><a href="${FOLDER}/photo.png">in full</a>`,
  ])('come back as they were: %s', (stored) => {
    const shown = CoreFileHelper.replacePluginfileUrls(stored, files);
    expect(shown).not.toContain('@@');
    expect(CoreFileHelper.restorePluginfileUrls(shown, files)).toBe(stored);
  });

  it('never take the key of a file along', () => {
    const shown = `<img src="${FOLDER.replace('/pluginfile/', '/tokenpluginfile/secret/')}/photo.png">`;
    expect(CoreFileHelper.restorePluginfileUrls(shown, files)).toBe(
      '<img src="@@PLUGINFILE@@/photo.png">',
    );
  });

  it('come back to their draft area', () => {
    const draft = `${SITE}/draftfile/10004/user/draft/12`;
    const stored = [
      `<img src="${draft}/sub/photo%201.png?a=1"><img src="${draft}/photo.png">`,
      `<a href="${draft}/photo.png.zip">unknown</a>`,
    ].join('');
    const { text } = CoreFileHelper.replaceDraftfileUrls(SITE, stored, files);
    expect(text).toContain(
      `<img src="${FOLDER}/sub/photo%201.png?a=1"><img src="${FOLDER}/photo.png">`,
    );
    expect(CoreFileHelper.restoreDraftfileUrls(SITE, text, stored, files)).toBe(stored);

    const both = `<img src="${draft}/photo.png"><img src="${FOLDER}/photo.png">`;
    const shown = CoreFileHelper.replaceDraftfileUrls(SITE, both, files).text;
    expect(CoreFileHelper.restoreDraftfileUrls(SITE, shown, both, files)).toBe(both);
  });
});
