import type { CoreBrandingColor, CoreSiteBranding } from './branding.contract';
import { CoreColorHelper } from './color-helper';

/** What becomes of a colour, in the order in which it is written. */
const VALUES = {
  base: (color: string) => color,
  rgb: toRgb,
  contrast: contrastOf,
  contrastRgb: (color: string) => toRgb(contrastOf(color)),
  tint: (color: string) => CoreColorHelper.lighter(color),
  shade: (color: string) => CoreColorHelper.darker(color),
};

/** The style variables that each colour sets. Where two set the same one, the later wins. */
const VARIABLES: Record<CoreBrandingColor, Partial<Record<keyof typeof VALUES, string[]>>> = {
  primary: {
    base: ['--primary', '--ion-color-primary', '--ion-color-primary-base'],
    rgb: ['--ion-color-primary-rgb'],
    contrast: ['--primary-contrast', '--ion-color-primary-contrast'],
    contrastRgb: ['--ion-color-primary-contrast-rgb'],
    tint: ['--primary-tint', '--ion-color-primary-tint'],
    shade: ['--primary-shade', '--ion-color-primary-shade'],
  },
  text: { base: ['--text-color'] },
  headertoolbarbackground: {
    base: ['--core-header-toolbar-background'],
    contrast: ['--core-header-toolbar-color'],
  },
  headertoolbartext: { base: ['--core-header-toolbar-color'] },
  bottomtabsbackground: { base: ['--core-bottom-tabs-background'] },
  bottomtabsactivetext: {
    base: ['--core-bottom-tabs-color-selected', '--core-bottom-tabs-badge-color'],
    contrast: ['--core-bottom-tabs-badge-text-color'],
  },
  bottomtabsinactivetext: { base: ['--core-bottom-tabs-color'] },
};

/** The style sheet for what a site has chosen. */
export function buildStyle({ brandingColors = {}, customCSS = '' }: CoreSiteBranding): string {
  const declarations = (Object.keys(VARIABLES) as CoreBrandingColor[]).map((key) =>
    declare(key, brandingColors[key]?.trim()),
  );
  const text = declarations.join('');

  return (text && `:root{${text}}`) + customCSS;
}

function declare(key: CoreBrandingColor, color?: string): string {
  // A mistyped colour must not take the others with it.
  if (!color || !CoreColorHelper.getColorRGBA(color).length) {
    return '';
  }

  return Object.entries(VALUES)
    .flatMap(([group, valueOf]) =>
      (VARIABLES[key][group as keyof typeof VALUES] ?? []).map(
        (variable) => `${variable}: ${valueOf(color)};`,
      ),
    )
    .join('');
}

function toRgb(color: string): string {
  return CoreColorHelper.getColorRGBA(color).slice(0, 3).join(', ');
}

function contrastOf(color: string): string {
  return CoreColorHelper.isWhiteContrastingBetter(color) ? 'white' : 'black';
}
