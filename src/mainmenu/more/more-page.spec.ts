import { CoreQRScan } from '@/services/device/qr-scan';
import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { toCopiedText } from '@/ui/message/copied-text';
import { CoreMainMenuMorePage } from './more-page';

it('shows a scanned text with all its lines, signs and blanks, and lets people copy it', async () => {
  const text = 'Room 12\n Code: a<b>c&amp;d  e$$f$$';
  vi.spyOn(CoreQRScan, 'scanQRWithUrlHandling').mockResolvedValue(text);
  const view = vi.spyOn(CoreContentViewer, 'viewText').mockResolvedValue();
  await CoreMainMenuMorePage.prototype.scanQR();

  const [, content] = view.mock.lastCall!;
  expect(content).toBe(
    '<span class="mathjax_ignore">Room 12<br>&nbsp;Code: a&#60;b&#62;c&#38;amp;d&nbsp; e$$f$$</span>',
  );
  expect(toCopiedText(content)).toBe(text);
});
