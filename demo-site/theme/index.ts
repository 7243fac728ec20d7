import { feature } from '../feature.ts';
import { moduleTypes } from '../courses/module-types.ts';

const silhouette = 'M12 12a4 4 0 1 0 0-8 4 4 0 0 0 0 8M4 20c0-4 4-6 8-6s8 2 8 6';

/** The pictures of the site's theme: `/theme/image.php/<theme>/<component>/-1/<picture>`. */
export default feature({
  name: 'theme',
  seed: () => ({}),

  pages: {
    '/theme/image.php': ({ rest }) => {
      const [, , component] = rest.split('/');
      const lines = moduleTypes[component]?.icon ?? silhouette;
      const content = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="#3b4a50" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round"><path d="${lines}"/></svg>`;
      return { file: { filename: 'icon.svg', content } };
    },
  },
});
