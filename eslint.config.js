/*
 * Sets the lint rules for the app, its tests and its stylesheets, and adds the project's own rules
 * from scripts/ under the prefix `app`. The shared presets come first, then a base for scripts and
 * Vue components, then stricter entries for parts of src/. Those keep page code to the platform's
 * modules for dialogs, navigation, logging and element lookup. Which rules a file gets depends on
 * the entries whose `files` match it and whose `ignores` don't.
 */
import js from '@eslint/js'
import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import globals from 'globals'
import ts from 'typescript-eslint'
import answers from './scripts/lint-answers.js'
import edits from './scripts/lint-edits.js'
import layers from './scripts/lint-layers.js'
import phones, { textParser } from './scripts/lint-phones.js'
import webPages from './scripts/lint-web-pages.js'

/**
 * Order matters: where several entries set the same rule for a file, the last one wins, and
 * options given anew replace the earlier ones instead of joining them. `prettier` therefore stands
 * at the end, to switch off rules that clash with the formatter. The first entry holds only
 * `ignores` and so excludes its folders altogether; elsewhere `ignores` limits just its own entry.
 * A file in src/platform, for example, may use `history` and `document.querySelector`, but
 * `no-console` and `app/answers` still hold there.
 */
export default ts.config(
  { ignores: ['dist', 'public', '.check', '.cache'] },
  { plugins: { app: { rules: { answers, edits, layers, phones, 'web-pages': webPages } } } },
  js.configs.recommended,
  ...ts.configs.recommended,
  ...vue.configs['flat/recommended'],
  {
    files: ['**/*.{js,mjs,ts,vue}'],
    languageOptions: {
      globals: { ...globals.browser, ...globals.node },
      parserOptions: { parser: ts.parser },
    },
    rules: {
      'app/layers': 'error',
      'no-undef': 'off',
      'no-empty': ['error', { allowEmptyCatch: true }],
      'vue/multi-word-component-names': 'off',
      'vue/no-undef-components': 'error',
      'vue/require-default-prop': 'off',
      'vue/no-required-prop-with-default': 'off',
      '@typescript-eslint/no-explicit-any': 'off',
      '@typescript-eslint/no-unused-vars': [
        'error',
        { argsIgnorePattern: '^_', caughtErrors: 'none', ignoreRestSiblings: true },
      ],
      '@typescript-eslint/no-unused-expressions': ['error', { allowShortCircuit: true, allowTernary: true }],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['src/platform/**', 'src/dev/**', 'src/**/*.test.ts'],
    rules: {
      'no-restricted-properties': [
        'error',
        ...['querySelector', 'querySelectorAll', 'getElementById', 'getElementsByClassName'].map(
          property => ({
            object: 'document',
            property,
            message: 'Several pages are in the document at once: take `find` or `boxOf` of usePage().',
          }),
        ),
      ],
      'no-restricted-globals': [
        'error',
        { name: 'history', message: 'Pages move by @/platform/pages.' },
        { name: 'reportError', message: 'Import it from @/platform/log.' },
      ],
      'no-restricted-imports': [
        'error',
        {
          name: 'vant',
          importNames: [
            'showToast',
            'showLoadingToast',
            'showDialog',
            'showConfirmDialog',
            'showNotify',
            'showImagePreview',
          ],
          message: 'It would lie outside the phone: take @/platform/dialogs or @/platform/media.',
        },
      ],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['src/**/*.test.ts'],
    rules: {
      'app/answers': 'error',
      'app/edits': 'error',
      'no-console': 'error',
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'CallExpression[callee.name=/^(reportError|logNote)$/] > TemplateLiteral.arguments:first-child',
          message: 'This text is kept unmasked: pass values behind it.',
        },
      ],
    },
  },
  { files: ['src/**/*.css'], languageOptions: { parser: textParser } },
  { files: ['src/**/*.{js,ts,vue,css}'], ignores: ['src/**/*.test.ts'], rules: { 'app/phones': 'error' } },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: [
      'src/{platform,dev}/**',
      'src/**/*.test.ts',
      'src/qv-base/{webPages.ts,pages/webview/**}',
      'src/components/page/WebFrame.vue',
    ],
    rules: { 'app/web-pages': 'error' },
  },
  prettier,
)
