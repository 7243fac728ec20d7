import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { takeOverFormerWork } from './former-work';
import { CoreOfflineSend, type CoreOfflineWork } from './offline-send';

const OLD = 'https://old.example';
const NEW = 'https://new.example';

it('brings unsent work to the new address of its site, once the old one tells that it has moved', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const accounts = new TestAccounts();
  accounts.sites.answers.tool_mobile_get_public_config = (_, { url }) => ({
    wwwroot: url,
    sitename: 'School',
    typeoflogin: 1,
  });
  const text: CoreOfflineWork<string> = { name: 'test_text', send: () => Promise.resolve() };
  const former = await accounts.signIn(OLD);
  await CoreOfflineSend.run(text, { siteId: former, id: '1', data: 'Crabs', canSend: false });
  await CoreSites.logout({ forceLogout: true });

  let tellsWhere = false;
  const answer = globalThis.fetch;
  vi.stubGlobal('fetch', async (address: string, request: RequestInit) => {
    if (!address.startsWith(OLD)) {
      return answer(address, request);
    }
    if (!tellsWhere) {
      throw new TypeError('Failed to fetch');
    }
    const url = { value: address.replace(OLD, NEW) };

    return Object.defineProperties(Response.json({}), { redirected: { value: true }, url });
  });
  const present = await accounts.signIn(NEW);
  const readWork = () =>
    Promise.all(
      [former, present].map(async (id) =>
        (await CoreOfflineSend.getEntries(text, id)).map(({ data }) => data),
      ),
    );

  await takeOverFormerWork(present);
  expect(await readWork()).toEqual([['Crabs'], []]);

  tellsWhere = true;
  await takeOverFormerWork(present);
  expect(await readWork()).toEqual([[], ['Crabs']]);
});
