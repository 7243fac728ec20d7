import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';

/** By how many per cent the variants of a colour differ from it, as for a pressed button. */
const DEFAULT_STEP = 12;

const NAMES: Record<string, string> = { white: '#ffffff', black: '#000000' };

/** Calculates with colours. It takes all forms that style sheets know. */
@Injectable({ providedIn: 'root' })
export class CoreColorHelperProvider {
  /** Red, green and blue from 0 to 255, and the alpha value of a colour that has one. Empty when it is no colour. */
  getColorRGBA(color: string): number[] {
    const text = color.trim().toLowerCase();

    return readHex(NAMES[text] ?? text) ?? paint(text);
  }

  /** Whether white text reads better on the colour than black text. */
  isWhiteContrastingBetter(color: string): boolean {
    const [red = 0, green = 0, blue = 0] = this.getColorRGBA(color).map(toLight);
    const luminance = 0.2126 * red + 0.7152 * green + 0.0722 * blue;

    return 1.05 / (luminance + 0.05) > (luminance + 0.05) / 0.05;
  }

  /** The colour mixed with so much white. */
  lighter(color: string, percent = DEFAULT_STEP): string {
    return this.mix(color, 255, percent);
  }

  /** The colour mixed with so much black. */
  darker(color: string, percent = DEFAULT_STEP): string {
    return this.mix(color, 0, percent);
  }

  private mix(color: string, other: number, percent: number): string {
    return `#${this.getColorRGBA(color)
      .slice(0, 3)
      .map((part) => Math.round(part + ((other - part) * percent) / 100))
      .map((part) => part.toString(16).padStart(2, '0'))
      .join('')}`;
  }
}

export const CoreColorHelper = makeSingleton(CoreColorHelperProvider);

/** The amount of light that a part of a colour gives, from 0 to 1. */
function toLight(part: number): number {
  const share = part / 255;

  return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
}

function readHex(color: string): number[] | undefined {
  const [, short, long] = /^#(?:([\da-f]{3,4})|([\da-f]{6}|[\da-f]{8}))$/.exec(color) ?? [];
  const digits = long ?? short?.replace(/./g, '$&$&');
  const parts = digits?.match(/../g)?.map((pair) => parseInt(pair, 16));

  return parts && withAlpha(parts);
}

/** Has the browser read any other form. */
function paint(color: string): number[] {
  const context = CSS.supports('color', color) && new OffscreenCanvas(1, 1).getContext('2d');
  if (!context) {
    return [];
  }
  context.fillStyle = color;
  context.fillRect(0, 0, 1, 1);

  return withAlpha([...context.getImageData(0, 0, 1, 1).data]);
}

function withAlpha([red, green, blue, alpha = 255]: number[]): number[] {
  return alpha === 255 ? [red, green, blue] : [red, green, blue, alpha / 255];
}
