import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSites } from '@/services/sites/sites';
import { visitLink } from './visit-link';

it('tells why an address can’t be opened', async () => {
  const failure = new Error('No way');
  const visit = vi.spyOn(CoreSites, 'visitLink').mockRejectedValue(failure);
  const tell = vi.spyOn(CoreDomUtils, 'showErrorModal').mockResolvedValue(undefined);

  await visitLink('https://school.example/a', { checkRoot: true });

  expect(visit).toHaveBeenCalledWith('https://school.example/a', { checkRoot: true });
  expect(tell.mock.lastCall?.[0]).toBe(failure);
});
