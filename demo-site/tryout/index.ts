import { type Attachment, takeDrafts } from '../core/attachments.ts';
import { fileUrl, mimetypeOf } from '../core/files.ts';
import { refuse } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import { nextId } from '../core/written-items.ts';
import { type Call, feature } from '../feature.ts';

interface Work {
  id: number;
  userid: number;
  text: string;
  files: Attachment[];
}

const DAY = 86_400;
const component = 'local_tryout';

/** Texts with files, on which the app's developers try out unsent work; and files of any size, to try out downloads. */
export default feature({
  name: 'tryout',
  seed: (): { works: Work[] } => ({ works: [] }),

  functions: {
    local_tryout_get_works: (_, { site, data, user }) => ({
      works: data.works
        .filter(({ userid }) => userid === user.id)
        .map(({ id, text, files }) => ({
          id,
          text,
          files: files.map(({ filename, content, modified }) => ({
            filename,
            filepath: '/',
            filesize: content.length,
            fileurl: urlOf(site, 'work', id, filename),
            mimetype: mimetypeOf(filename),
            timemodified: modified,
          })),
        })),
    }),

    local_tryout_add_work: (params, call) => {
      const { data, user } = call;
      const id = nextId(data.works);
      data.works.push({ id, userid: user.id, ...contentOf(call, params) });
      return { id };
    },

    local_tryout_update_work: (params, call) => {
      const { data, user } = call;
      const work = data.works.find(({ id, userid }) => id === params.id && userid === user.id);
      Object.assign(work ?? refuse('invalidrecord'), contentOf(call, params));
      return { status: true };
    },
  },

  files: {
    /** `sample/<bytes>/<name>` is a file of that size; as "song.wav" it can be played. `daily` ones change every day. */
    [component]: ({ area, itemid, path, user }, { data, now }) => {
      if (area === 'daily') {
        return { filename: path, content: Buffer.alloc(itemid, `day ${Math.floor(now / DAY)} `) };
      }
      if (area === 'sample') {
        return { filename: path, content: sample(itemid, path.endsWith('.wav')) };
      }
      const work = data.works.find(({ id, userid }) => id === itemid && userid === user?.id);
      return work?.files.find(({ filename }) => filename === path);
    },
  },
});

function contentOf(
  call: Call,
  { text, draftid }: { text: string; draftid: number },
): Pick<Work, 'text' | 'files'> {
  if (!text && !draftid) {
    refuse('invalidparameter');
  }
  return { text, files: takeDrafts(call, draftid) };
}

function urlOf(site: DemoSite, area: string, itemid: number, path: string): string {
  return fileUrl(site, { contextid: 1, component, area, itemid, path });
}

const samples = new Map<string, Buffer>();

/** Silence, or a file of nothing in particular. Large ones aren't made anew for each part that is asked for. */
function sample(size: number, isSound: boolean): Buffer {
  const key = `${size} ${isSound}`;
  const known = samples.get(key);
  if (known) {
    return known;
  }
  const content = Buffer.alloc(size, isSound ? 0 : 'Tavrek');
  if (isSound) {
    const rate = 44_100;
    content.write('RIFF____WAVEfmt ', 0, 'latin1');
    content.writeUInt32LE(size - 8, 4);
    [16, 0x0001_0001, rate, 2 * rate, 0x0010_0002].forEach((value, index) =>
      content.writeUInt32LE(value, 16 + 4 * index),
    );
    content.write('data', 36, 'latin1');
    content.writeUInt32LE(size - 44, 40);
  }
  samples.set(key, content);
  return content;
}
