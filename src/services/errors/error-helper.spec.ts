import { CoreErrorHelper } from './error-helper';
import { CoreCanceledError, CoreWSError } from './errors';

describe('CoreErrorHelper', () => {
  it.each([
    [new CoreWSError({ message: 'Refused' }), 'Refused'],
    [{ message: 'From a plug-in' }, 'From a plug-in'],
    ['A text', 'A text'],
    [new TypeError('Failed to fetch dynamically imported module: x.js'), 'core.partmissing'],
    [new TypeError("'text/html' is not a valid JavaScript MIME type."), 'core.partmissing'],
    [new CoreCanceledError(), undefined],
    [{ message: 5 }, undefined],
    [null, undefined],
    [undefined, undefined],
  ])('finds the message of %o', (error, message) => {
    expect(CoreErrorHelper.getErrorMessageFromError(error)).toBe(message);
  });

  it('adds text to the error itself, or to a new one where it cannot be changed', () => {
    const error = new CoreWSError({ message: 'Refused', errorcode: 'x' });
    expect(CoreErrorHelper.addTextToError(error, '<br>Why')).toBe(error);
    expect(error.message).toBe('Refused<br>Why');

    expect(CoreErrorHelper.addTextToError(new DOMException('Gone'), '!')).toMatchObject({
      message: 'Gone!',
    });
    expect(CoreErrorHelper.addTextToError(undefined, 'Why')).toMatchObject({ message: 'Why' });
  });
});
