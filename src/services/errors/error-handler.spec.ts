import { CoreErrorHandler } from './error-handler';
import { CoreErrorLogStore } from './error-log';
import { CoreCanceledError, CoreError } from './errors';

describe('CoreErrorHandler', () => {
  it('logs errors without their secrets, and says nothing when people gave up', () => {
    const log = vi.spyOn(console, 'error').mockReturnValue();
    const handler = new CoreErrorHandler();

    handler.handleError(new CoreCanceledError());
    handler.handleError({ rejection: new CoreCanceledError() });
    expect(log).not.toHaveBeenCalled();

    handler.handleError({ rejection: new CoreError('Failed: token=abc123') });
    expect(JSON.stringify(log.mock.calls)).toContain('Failed: token=[hidden]');
    expect(JSON.stringify(log.mock.calls)).not.toContain('abc123');

    const [entry, ...others] = CoreErrorLogStore.getErrorLogs();
    expect([entry.message, others]).toEqual(['Failed: token=[hidden]', []]);
    expect(JSON.stringify(entry)).not.toContain('abc123');
  });
});
