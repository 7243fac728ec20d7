import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { parseMarkup } from '@/ui/rich-text-editor/parse-markup';
import type { AddonModBBBColumn, AddonModBBBRecordingsTable } from './bbb.contract';

/** What the site calls the ways to play a recording. */
export enum AddonModBBBRecordingPlaybackTypes {
  NOTES = 'notes',
  PODCAST = 'podcast',
  SCREENSHARE = 'screenshare',
  STATISTICS = 'statistics',
  VIDEO = 'video',
}

export interface AddonModBBBPlayback {
  name: string;
  url: string;
  icon: string;
}

export interface AddonModBBBRecording {
  name: string;
  playbackLabel: string;
  playbacks: AddonModBBBPlayback[];
  /** What else there is to know; `value` is markup with `allowHTML`. */
  details: { label: string; value: string; allowHTML: boolean }[];
}

type Row = AddonModBBBRecordingsTable['parsedData'][number];

const ICONS: Record<string, string> = {
  [AddonModBBBRecordingPlaybackTypes.NOTES]: 'far-file-lines',
  [AddonModBBBRecordingPlaybackTypes.PODCAST]: 'fas-microphone-lines',
  [AddonModBBBRecordingPlaybackTypes.SCREENSHARE]: 'fas-display',
  [AddonModBBBRecordingPlaybackTypes.STATISTICS]: 'fas-chart-line',
  [AddonModBBBRecordingPlaybackTypes.VIDEO]: 'fas-video',
};

/** The site tells of its recordings by a table with markup. This takes what it says, and runs nothing of it. */
export function readRecordings(table: AddonModBBBRecordingsTable): AddonModBBBRecording[] {
  const columns = new Map(table.columns.map((column) => [column.key, column]));

  return table.parsedData.map((row) => ({
    name: CoreText.cleanTags(textOf(row['recording']), { singleLine: true }),
    playbackLabel: columns.get('playback')?.label ?? '',
    playbacks: playbacksOf(textOf(row['playback'])),
    details: Object.entries(row)
      .filter(([key]) => key !== 'playback' && key !== 'actionbar')
      .flatMap(([key, value]) => {
        const column = columns.get(key);
        const shown = column && showValue(column, value);

        return shown ? [{ label: column.label, value: shown, allowHTML: !!column.allowHTML }] : [];
      }),
  }));
}

function playbacksOf(markup: string): AddonModBBBPlayback[] {
  return [...parseMarkup(markup).querySelectorAll('a')].map((link) => ({
    name: link.textContent.trim(),
    url: link.getAttribute('href') ?? '',
    icon: ICONS[link.dataset['target'] ?? ''] ?? 'fas-circle-play',
  }));
}

/** Nothing when there is nothing to see. */
function showValue({ formatter, allowHTML }: AddonModBBBColumn, value: Row[string]): string {
  const text = textOf(value);
  if (formatter === 'customDate' && text && Number.isFinite(Number(text))) {
    return CoreTimeUtils.userDate(Number(text), 'core.strftimedaydate');
  }
  if (!allowHTML || typeof value !== 'string') {
    return text;
  }
  const content = parseMarkup(value);
  if (!content.querySelector('img') && !content.textContent.trim()) {
    return '';
  }
  // On the site, people can change it there.
  const editable = content.querySelector('.quickeditlink');

  return editable ? (editable.querySelector('span')?.innerHTML.trim() ?? '') : value;
}

const textOf = (value: Row[string] | undefined) => String(value ?? '');
