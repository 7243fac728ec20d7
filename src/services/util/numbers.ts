/** The language that people read the app in, for the platform's own formats. */
export function currentLocale(): string {
  return document.documentElement.lang || 'en';
}

/** A number as people write it in their language, without separators for thousands: "7,5" in Indonesian. */
export function formatDecimal(value: number): string {
  return new Intl.NumberFormat(currentLocale(), {
    useGrouping: false,
    maximumFractionDigits: 10,
    numberingSystem: 'latn',
  }).format(value);
}

/**
 * Reads a number as people write it in their language, with or without separators for thousands.
 * Number keyboards may offer the other language's decimal sign only, so "7.5" counts in Indonesian too,
 * while "1.500" there means one thousand five hundred.
 */
export function parseDecimal(text: string): number | undefined {
  const [thousands, decimal] = formatDecimal(1.5).includes(',') ? ['\\.', ','] : [',', '\\.'];
  const plain = text.replace(/\s/g, '').replace('−', '-');

  if (new RegExp(`^-?[1-9]\\d{0,2}(${thousands}\\d{3})+(${decimal}\\d*)?$`).test(plain)) {
    return Number(plain.replace(new RegExp(thousands, 'g'), '').replace(',', '.'));
  }

  return /^-?(\d+([.,]\d*)?|[.,]\d+)$/.test(plain) ? Number(plain.replace(',', '.')) : undefined;
}
