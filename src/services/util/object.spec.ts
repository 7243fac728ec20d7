import { CoreObject } from './object';

describe('CoreObject', () => {
  it.each([
    [{ a: [1, { b: 2 }] }, { a: [1, { b: 2 }] }, true],
    [{ a: 1, b: undefined }, { a: 1 }, true],
    [{ a: 1 }, { a: 1, b: 2 }, false],
    [[1, undefined], [1], false],
    [[], {}, false],
    [{ a: 1 }, { a: '1' }, false],
    [null, {}, false],
    [null, undefined, false],
    [NaN, NaN, true],
    [new Date(5), new Date(5), true],
    [new Date(5), new Date(6), false],
    [new Set([1]), new Set([1]), false],
  ])('%o equals %o: %s', (a, b, isEqual) => {
    expect(CoreObject.deepEquals(a, b)).toBe(isEqual);
    expect(CoreObject.deepEquals(b, a)).toBe(isEqual);
  });

  it('drops fields without a value, and takes fields out', () => {
    const record: { a?: number; b: null; c: number } = { a: undefined, b: null, c: 0 };

    expect(Object.keys(CoreObject.withoutUndefined(record))).toEqual(['b', 'c']);
    expect(CoreObject.consumeKey(record, 'c')).toBe(0);
    expect('c' in record).toBe(false);
  });
});
