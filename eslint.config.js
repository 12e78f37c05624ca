/*
 * Builds the project's lint configuration from ready-made presets and its own rules. The list of
 * floors is turned into import zones, which one rule then enforces, so a folder changes its floor
 * by an edit to that list alone. Later entries win over earlier ones for the files they match, so
 * the project's rules have to follow the presets.
 */
import eslint from '@eslint/js';
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript';
import importX from 'eslint-plugin-import-x';
import vue from 'eslint-plugin-vue';
import globals from 'globals';
import tseslint from 'typescript-eslint';

/** The floors of src/, from the ground up. A file imports from its own floor and those below. */
const floors = [
  ['src/shared/**', 'src/components/controls/**'],
  ['src/framework/**', 'src/api/**'],
  ['src/shell/**', 'src/components/{desktop,mobile,state}/**'],
  ['src/records/**'],
  [
    'src/layouts/**',
    'src/views/**',
    'src/router/**',
    'src/container/**',
    'src/{App.vue,main.ts,bootstrap.ts}',
  ],
];

const floorZones = floors.slice(0, -1).map((target, index) => ({
  target: target.map((glob) => `./${glob}`),
  from: floors
    .slice(index + 1)
    .flat()
    .map((glob) => `./${glob}`),
  message: 'A file imports only from its own floor and the floors below.',
}));

/**
 * An entry with ignores alone applies to the whole run, so those folders are skipped by every
 * entry. In .vue files the Vue parser stays in charge and hands the script to the TypeScript
 * parser.
 */
export default tseslint.config(
  { ignores: ['dist/', 'dist-container/', 'node_modules/', 'test-results/', '.cache/'] },
  eslint.configs.recommended,
  ...tseslint.configs.strict,
  ...vue.configs['flat/recommended'],
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: tseslint.parser } },
  },
  {
    languageOptions: {
      globals: { ...globals.browser, ...globals.node },
    },
    plugins: { 'import-x': importX },
    settings: {
      'import-x/resolver-next': [createTypeScriptImportResolver({ project: './tsconfig.json' })],
    },
    rules: {
      'no-undef': 'off',
      'vue/no-v-html': 'error',
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/html-self-closing': ['warn', { html: { void: 'any' } }],
      'vue/max-attributes-per-line': 'off',
      'vue/singleline-html-element-content-newline': 'off',
      'vue/multiline-html-element-content-newline': 'off',
      'vue/html-indent': 'off',
      'vue/html-quotes': 'off',
      'vue/html-closing-bracket-newline': 'off',
      '@typescript-eslint/no-dynamic-delete': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { ignoreRestSiblings: true }],
      '@typescript-eslint/no-invalid-void-type': 'off',
      '@typescript-eslint/consistent-type-imports': 'error',
      'import-x/no-restricted-paths': ['error', { zones: floorZones }],
    },
  },
  {
    // What the controls are made of is for the two kits.
    files: ['src/{layouts,records,views}/**'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          patterns: [{ group: ['@/components/controls/*'], message: 'Import the control itself.' }],
        },
      ],
    },
  },
  {
    // Small host pages stand beside the cases that need them.
    files: ['**/*.test.ts'],
    rules: { 'vue/one-component-per-file': 'off' },
  },
);
