import { SettingChanges } from './setting-changes';

it('shows settings only when they know of all changes', async () => {
  let stored = 'on';
  const changes = new SettingChanges();
  const reads = [0, 1].map(() => Promise.withResolvers<void>());
  let count = 0;
  const read = async () => {
    const answer = stored;
    await reads[count++].promise;
    return answer;
  };
  const shown = changes.read(read, async () => {});

  const saving = Promise.withResolvers<void>();
  const saved = changes.save(saving.promise);
  reads[0].resolve();
  await Promise.resolve();
  stored = 'off';
  saving.resolve();
  await saved;
  reads[1].resolve();
  expect(await shown).toBe('off');
  expect(count).toBe(2);
});
