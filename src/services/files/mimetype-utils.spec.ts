import { CoreMimetypeUtils } from './mimetype-utils';

const SITE = 'https://school.example/pluginfile/7/mod_resource/content/3';

describe('CoreMimetypeUtils', () => {
  it('finds extensions and types, also of unusual names and addresses', () => {
    expect(CoreMimetypeUtils.getFileExtension('Modul Suhu.v2.PDF')).toBe('pdf');
    expect(CoreMimetypeUtils.getFileExtension('.htaccess')).toBeUndefined();
    expect(CoreMimetypeUtils.getFileExtension('no extension')).toBeUndefined();
    expect(CoreMimetypeUtils.guessExtensionFromUrl(`${SITE}/a%20b.mp4?forcedownload=1.zip`)).toBe(
      'mp4',
    );
    expect(CoreMimetypeUtils.getExtension('image/jpeg')).toBe('jpg');
    expect(CoreMimetypeUtils.getExtension('image/jpeg', `${SITE}/a.jpeg`)).toBe('jpeg');
    expect(CoreMimetypeUtils.getExtension('text/html; charset=utf-8', `${SITE}/a.php`)).toBe(
      'html',
    );
    expect(CoreMimetypeUtils.getMimeType('webm')).toBe('video/webm');
  });

  it('knows what browsers can show', () => {
    expect(CoreMimetypeUtils.canBeEmbedded('png')).toBe(true);
    expect(CoreMimetypeUtils.canBeEmbedded('heic')).toBe(false);
    expect(CoreMimetypeUtils.canBeEmbedded(undefined)).toBe(false);
    expect(CoreMimetypeUtils.getGroupMimeInfo('image', 'mimetypes')).toContain('image/heic');
    expect(CoreMimetypeUtils.isExtensionInGroup('pdf', ['web_image', 'document'])).toBe(true);
  });

  it('embeds files without letting their names become markup', () => {
    const file = { filename: '"><script>.png', fileurl: `${SITE}/a.png` };
    const { body } = new DOMParser().parseFromString(
      CoreMimetypeUtils.getEmbeddedHtml(file),
      'text/html',
    );
    expect(body.innerHTML).not.toContain('<script');
    expect(body.querySelector('img')).toMatchObject({ alt: file.filename, src: file.fileurl });

    const sound = { name: 'song.mp3', fullPath: 'tmp/1/song.mp3' };
    expect(CoreMimetypeUtils.getEmbeddedHtml(sound)).toMatch(
      /<audio src=".*_files\/tmp\/1\/song.mp3"/,
    );
    expect(
      CoreMimetypeUtils.getEmbeddedHtml({ filename: 'a.docx', fileurl: `${SITE}/a.docx` }),
    ).toBe('');
  });
});
