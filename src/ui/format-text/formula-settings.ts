import { findTex } from '@/services/text/formulas';

/** The settings of the formula engine, whose files lie in this folder of the app. */
export function formulaSettings(folder: string): object {
  return {
    loader: {
      versionWarnings: false,
      paths: { mathjax: folder, 'mathjax-newcm': `${folder}/font` },
      load: [
        'core',
        'input/tex',
        '[tex]/begingroup',
        'output/chtml',
        'a11y/assistive-mml',
        'ui/safe',
      ],
    },
    startup: { typeset: false, ready: start },
    tex: {
      FindTeX: { findMath },
      packages: { '[+]': ['begingroup'], '[-]': ['require'] },
      // Formulas come from anybody: they hold no links, classes or styles.
      autoload: { html: [] },
      macros: chemistryArrows(),
    },
    chtml: { mtextInheritFont: true },
    options: { ignoreHtmlClass: 'mathjax_ignore|tex2jax_ignore' },
  };
}

/** Drawing more would hold people up for seconds. No text has so many, unless somebody wants just that. */
const MOST_FORMULAS = 2000;

/** What the engine draws in these texts. Its own search would take minutes where many formulas begin and none ends. */
const findMath = (texts: string[]) =>
  texts
    .flatMap((text, n) =>
      findTex(text).map((part) => ({ ...part, n, start: { n: part.start }, end: { n: part.end } })),
    )
    .slice(0, MOST_FORMULAS);

/** The arrows of chemical equations: without and with words above and below. */
const ARROWS = {
  rightarrow: ['\\longrightarrow', '\\xrightarrow[#1]{#2}'],
  leftarrow: ['\\longleftarrow', '\\xleftarrow[#1]{#2}'],
  leftrightarrow: ['\\longleftrightarrow', around('\\longleftrightarrow')],
  leftrightarrows: ['\\leftrightarrows', around('\\leftrightarrows')],
  rightleftharpoons: ['\\rightleftharpoons', around('\\rightleftharpoons')],
  Rightleftharpoons: ['\\rightleftharpoons', around('\\rightleftharpoons')],
  Leftrightharpoons: ['\\rightleftharpoons', around('\\rightleftharpoons')],
};

function around(arrow: string): string {
  return `\\overset{#2}{\\underset{#1}{${arrow}}}`;
}

/** Chemical equations would want a font of their own for their arrows. Those of the other formulas do as well. */
function chemistryArrows(): object {
  return Object.fromEntries(
    Object.entries(ARROWS).flatMap(([name, [plain, withWords]]) => [
      [`mhchem${name}`, plain],
      [`mhchemlong${name}`, plain],
      [`mhchemx${name}`, [withWords, 2, '']],
    ]),
  );
}

function start(): void {
  const { config, loader, startup } = (window as unknown as { MathJax: Engine }).MathJax;
  // One font for all.
  loader.preLoaded('[mathjax-mhchem-extension]/chtml');
  // The engine sets it for a menu that isn't loaded, and then warns of it.
  delete config.options.menuOptions;
  startup.defaultReady();
}

interface Engine {
  config: { options: { menuOptions?: object } };
  loader: { preLoaded(name: string): void };
  startup: { defaultReady(): void };
}
