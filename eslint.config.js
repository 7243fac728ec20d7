import angular from 'angular-eslint';
import { defineConfig } from 'eslint/config';
import typescript from 'typescript-eslint';

import { plugin } from './tools/lint/plugin.ts';

/** Markup becomes part of the page only here, after the sanitiser has seen it. */
const MARKUP_HOMES = [
  'src/ui/format-text/**',
  'src/services/text/sanitizer*',
  'src/services/dialogs/{alert.html,error-accordion.ts}',
];

/** Statements are put together only here, from checked names. */
const SQL_HOME = 'src/services/db/sql.ts';

export default defineConfig(
  { ignores: ['dist', '.angular', '.generated', 'test-results', 'playwright-report'] },
  { linterOptions: { reportUnusedDisableDirectives: 'error' } },
  {
    files: ['**/*.ts'],
    extends: [typescript.configs.recommended],
    plugins: { tavrek: plugin },
    languageOptions: {
      // One program for all, so that types are worked out once.
      parserOptions: { project: 'tsconfig.lint.json' },
    },
    rules: {
      '@typescript-eslint/no-floating-promises': [
        'error',
        // Node's own test runner waits for its tests by itself.
        { allowForKnownSafeCalls: [{ from: 'package', name: 'test', package: 'node:test' }] },
      ],
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }],
      '@typescript-eslint/no-unused-vars': [
        'error',
        { argsIgnorePattern: '^_', ignoreRestSiblings: true },
      ],
      'no-console': ['error', { allow: ['error', 'warn'] }],
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      'tavrek/layers': 'error',
      'tavrek/circles': 'error',
      'tavrek/bound-sql': 'error',
      'tavrek/known-texts': 'error',
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          name: '@ionic/angular',
          allowTypeImports: true,
          message:
            "Import each part from a path of its own, as '@ionic/angular/ion-button': from here, the first screen would load the parts of all screens.",
        },
      ],
      // Handlers and services change records in place, so components name their change detection themselves.
      '@angular-eslint/prefer-on-push-component-change-detection': 'off',
      'tavrek/change-detection': 'error',
      'tavrek/eager': 'error',
      'tavrek/raw-markup': 'error',
      'no-restricted-syntax': [
        'error',
        {
          selector: 'Decorator[expression.callee.name="NgModule"] FunctionExpression[async=true]',
          message:
            'Write it as an arrow: `open: async (link) => { … }`. Two async methods in the data of modules break the build.',
        },
      ],
    },
  },
  {
    // Everybody needs these, so they need nobody: else no part of the app could be had without the others.
    files: ['src/services/util/utils.ts', 'src/services/dialogs/dom-utils.ts'],
    rules: {
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              regex: '^@/services/(course|delegates|files|navigation|sites|user)/(?!.*contract$)',
              allowTypeImports: true,
              message: 'Load it on use, with `import()`, or let it register here.',
            },
          ],
        },
      ],
    },
  },
  {
    files: ['src/**/*.html'],
    ignores: ['src/index.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    plugins: { tavrek: plugin },
    rules: {
      'tavrek/raw-markup-in-template': 'error',
      'tavrek/item-places': 'error',
      'tavrek/translated': 'error',
      'tavrek/known-texts': 'error',
    },
  },
  {
    files: MARKUP_HOMES,
    rules: { 'tavrek/raw-markup': 'off', 'tavrek/raw-markup-in-template': 'off' },
  },
  // Only developers see it.
  { files: ['src/gallery/**'], rules: { 'tavrek/translated': 'off' } },
  { files: ['e2e/routing-app/**'], rules: { 'tavrek/layers': 'off' } },
  {
    files: ['e2e/**'],
    ignores: ['e2e/bench/**'],
    rules: {
      'no-restricted-properties': [
        'error',
        { property: 'waitForTimeout', message: 'Wait for what people see, never for a time.' },
      ],
    },
  },
  // Only developers see these.
  {
    files: ['src/gallery/**', 'src/settings/developer/**', '**/*.spec.ts/**'],
    rules: { 'tavrek/translated': 'off' },
  },
  { files: ['**/*.spec.ts'], rules: { 'tavrek/eager': 'off' } },
  { files: [SQL_HOME], rules: { 'tavrek/bound-sql': 'off' } },
  {
    files: ['tools/**', 'e2e/bench/**', 'demo-site/main.ts', 'src/services/util/logger.ts'],
    rules: { 'no-console': 'off' },
  },
);
