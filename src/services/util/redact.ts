/** Stands where a secret was. */
export const HIDDEN = '[hidden]';

/** Names of fields, parameters and headers that hold a secret, wherever they end like this: "wstoken", "newpassword". */
const SECRET =
  '(?:token|password|passwd|passcode|secret|passport|privatekey|accesskey|loginkey|sesskey|qrlogin|authorization|cookie)[s\\d]?';
const SECRET_NAME = new RegExp(`(?:${SECRET}|^pass)$`, 'i');
/** A key called just "key" may be anything; long ones with digits open something. */
const KEY_VALUE = /^(?=.*\d)[\w-]{16,}$/;

const SECRET_IN_TEXT: [RegExp, string][] = [
  // The key in the address of a file.
  [/(\/tokenpluginfile\/)[^/?#\s]+/g, `$1${HIDDEN}`],
  // "password": "..." in JSON, also where that JSON lies in a text of another one.
  [
    new RegExp(`(${SECRET}(\\\\*["'])\\s*:\\s*)\\2(?:\\\\{3}["']|\\\\.|(?!\\2)[^])*?\\2`, 'gi'),
    `$1$2${HIDDEN}$2`,
  ],
  // Headers, with or without their kind: "Authorization: Bearer ...", "Cookie: a=b; c=d".
  [/((?:authorization|cookie)["']?\s*[:=]\s*)(?!["']?\[hidden\])[^\r\n"']+/gi, `$1${HIDDEN}`],
  [/(Bearer\s+)(?=\S*\d)[\w.~+/=-]+/g, `$1${HIDDEN}`],
  // token=... and "password: ...", also where the address is a parameter of another one.
  [
    new RegExp(
      `((?:${SECRET}|[?&]key|[?&]pass)(?:["']?\\s*[=:]\\s*|%(?:25)*3[DA]))(?![{[])(?:(?!%(?:25)*26)[^&\\s"'<>])+`,
      'gi',
    ),
    `$1${HIDDEN}`,
  ],
  // The answer of a sign-in through the browser.
  [/:::\S+/g, `:::${HIDDEN}`],
  // https://name:password@host
  [/(\/\/[^/@:\s]+:)[^/@\s]+@/g, `$1${HIDDEN}@`],
];

/** A copy without tokens, keys and passwords, fit for logs, reports and analytics. */
export function redact<Value>(value: Value): Value {
  return redactValue(value, []) as Value;
}

function redactValue(value: unknown, parents: object[]): unknown {
  if (typeof value === 'string') {
    return SECRET_IN_TEXT.reduce((text, [secret, hidden]) => text.replace(secret, hidden), value);
  }
  if (typeof value !== 'object' || value === null || value instanceof Date) {
    return value;
  }
  if (parents.includes(value)) {
    return '[circular]';
  }
  const inner = (item: unknown) => redactValue(item, [...parents, value]);

  if (Array.isArray(value)) {
    return value.map(inner);
  }
  if (value instanceof URL) {
    return inner(value.href);
  }
  if (value instanceof Headers) {
    return inner(Object.fromEntries(value.entries()));
  }
  if (value instanceof Error) {
    const { name, message, stack, cause } = value;
    return inner({ ...value, name, message, stack, ...(cause ? { cause } : {}) });
  }
  const prototype = Object.getPrototypeOf(value);
  if (prototype !== null && prototype !== Object.prototype) {
    // Services, elements and the like may lead anywhere, so only their kind is told.
    return `[${value.constructor?.name ?? 'object'}]`;
  }

  return redactRecord(value as Record<string, unknown>, inner);
}

function redactRecord(
  record: Record<string, unknown>,
  inner: (item: unknown) => unknown,
): Record<string, unknown> {
  // Forms travel as lists of names and values too.
  const holdsSecret = typeof record['name'] === 'string' && SECRET_NAME.test(record['name']);

  return Object.fromEntries(
    Object.entries(record).map(([name, item]) => {
      const isSecret =
        SECRET_NAME.test(name) ||
        (name === 'value' && holdsSecret) ||
        (name === 'key' && typeof item === 'string' && KEY_VALUE.test(item));

      return [name, isSecret && item && item !== true ? HIDDEN : inner(item)];
    }),
  );
}
