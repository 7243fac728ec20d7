import type { CoreWritten } from '@/services/sync/offline-store';
import { type AddonModAssignRecord, type AddonModAssignStatus } from '../assign.contract';
import type { SubmissionWork } from '../assign-sync';
import { AddonModAssignSubmissionDelegate } from '../kinds/kinds';
import { withWork } from './sent';

const base = { timemodified: 10, editid: 'a', acceptstatement: false };
const written: SubmissionWork = { ...base, plugindata: { onlinetext_editor: { text: 'Crabs' } } };
const sent = (data: SubmissionWork) => ({ data, files: [] }) as CoreWritten<SubmissionWork>;

describe('Work that was just sent', () => {
  it.each([
    ['a draft', true, written, { status: 'draft', text: 'Crabs', cansubmit: true, canedit: true }],
    [
      'a draft that is handed in',
      true,
      { ...written, isHandedIn: true },
      { status: 'submitted', text: 'Crabs', cansubmit: false, canedit: false },
    ],
    [
      'what needs no handing in',
      false,
      written,
      { status: 'submitted', text: 'Crabs', cansubmit: false, canedit: true },
    ],
    [
      'what was taken back',
      true,
      { ...base, isRemoved: true },
      { status: 'new', text: '', cansubmit: false, canedit: true },
    ],
  ])('shows as the site will tell it: %s', (_, submissiondrafts, data, expected) => {
    const kind = { type: 'onlinetext', field: 'onlinetext_editor', edits: 'text' } as never;
    vi.spyOn(AddonModAssignSubmissionDelegate, 'getKind').mockReturnValue(kind);
    const onlinetext = { type: 'onlinetext', name: 'Text', text: '' };
    const assign = {
      submissiondrafts,
      submissionplugins: [onlinetext],
    } as unknown as AddonModAssignRecord;
    const submission = { status: 'draft', timemodified: 10, plugins: [onlinetext] };
    const lastattempt = { submission, canedit: true, cansubmit: false };
    const status = { lastattempt } as unknown as AddonModAssignStatus;
    const { lastattempt: shown } = withWork(assign, status, sent(data), 5, 1000);
    const { status: state, plugins } = shown!.submission!;

    expect({
      status: state,
      text: plugins[0].text,
      cansubmit: shown!.cansubmit,
      canedit: shown!.canedit,
    }).toEqual(expected);
  });

  it('keeps the files of an earlier draft that is only handed in', () => {
    const kind = { type: 'file', field: 'files_filemanager', edits: 'files' } as never;
    vi.spyOn(AddonModAssignSubmissionDelegate, 'getKind').mockReturnValue(kind);
    const plugins = [{ type: 'file', name: 'Files', files: [{ filename: 'crab.jpg' }] }];
    const assign = { submissiondrafts: true } as AddonModAssignRecord;
    const status = { lastattempt: { submission: { plugins } } } as unknown as AddonModAssignStatus;
    const handedIn = sent({ ...base, isHandedIn: true });

    expect(withWork(assign, status, handedIn, 5, 1000).lastattempt!.submission).toMatchObject({
      status: 'submitted',
      timemodified: 1000,
      plugins,
    });
  });
});
